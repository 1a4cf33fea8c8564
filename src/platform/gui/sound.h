// Sound output. Playing blocks its thread, so it is for workers; without a device it is silent.
#pragma once

#include <chrono>
#include <optional>
#include <stop_token>

#include "platform/os/bytes.h"
#include "platform/os/files/path.h"

namespace vexa {

struct Sound {
  int sample_rate = 0;
  int channels = 0;
  // Interleaved.
  std::vector<int16_t> samples;
};

// A wave file of uncompressed whole-number samples; nothing for any other.
[[nodiscard]] std::optional<Sound> DecodeWave(ByteView file);
Sound MakeTone(int hertz, std::chrono::milliseconds length);

// These return early, within a fraction of a second, when asked to stop.
void PlaySound(const Sound& sound, std::stop_token stop);
void PlayWaveFile(const Path& path, std::stop_token stop);

}  // namespace vexa
