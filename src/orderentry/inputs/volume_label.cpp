#include "orderentry/inputs/volume_label.h"

#include <QMouseEvent>

#include "platform/os/format.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kVolumeLabelHeight = 14;

}  // namespace

VolumeLabel::VolumeLabel(const char* name, Qt::Alignment align) {
  Named(name, this);
  setTextFormat(Qt::PlainText);
  setAlignment(align | Qt::AlignVCenter);
  setFixedHeight(kVolumeLabelHeight);
  setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
}

void VolumeLabel::ShowLots(const char* format, std::optional<int> lots) {
  setText(lots ? Format(format, *lots) : QString());
}

void VolumeLabel::mouseDoubleClickEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) Q_EMIT OnDblClick();
}

}  // namespace vexa
