/*
 * Clears core's process-wide values, frame options and time recorder before and after a test, and
 * loads the theme settings once the temporary home exists.
 */
#include "support/core/core_home.h"

#include "core/process_values.h"
#include "core/settings/frame_options.h"
#include "core/time/time_recorder.h"

namespace vexa {
namespace {

void ResetCore() {
  TUtilData::Reset();
  FrameOptions::Current() = {};
  TimeRecorder::GetInstance().Stop();
  TimeRecorder::GetInstance().Clear();
}

}  // namespace

CoreHome::CoreHome(Content content) : TempHome(content) {
  ResetCore();
  LoadThemeSettings();
}

CoreHome::~CoreHome() { ResetCore(); }

}  // namespace vexa
