#include "platform/gui/sound.h"

#include <alsa/asoundlib.h>

#include <cmath>
#include <memory>
#include <mutex>
#include <numbers>

#include "platform/os/files/file.h"

namespace vexa {
namespace {

constexpr int kToneRate = 22050;
constexpr double kToneAmplitude = 8000;
constexpr double kToneFadeSamples = 200;  // A hard edge would click.
constexpr unsigned kLatencyMicroseconds = 100'000;
constexpr size_t kFramesPerWrite = 1024;
constexpr size_t kLongestFile = 64 << 20;

constexpr uint16_t kPcmFormat = 1;
constexpr uint16_t kExtensibleFormat = 0xFFFE;

#pragma pack(push, 1)

struct ChunkHead {
  FixedGbk<4> id;
  uint32_t size;
};

struct WaveFormat {
  uint16_t format;
  uint16_t channels;
  uint32_t sample_rate;
  uint32_t bytes_per_second;
  uint16_t frame_size;
  uint16_t bits;
};

#pragma pack(pop)

std::optional<ByteView> FindChunk(ByteView chunks, GbkView id) {
  while (const auto head = chunks.Read<ChunkHead>()) {
    const ByteView body = chunks.TakeUpTo(head->size);
    if (head->id == id) return body;
    chunks.TakeUpTo(head->size % 2);
  }
  return std::nullopt;
}

// Wider samples keep their two highest bytes; those of one byte are unsigned.
int16_t ToSixteenBits(ByteView sample) {
  if (sample.size() == 1) return (*sample.data() - 0x80) * 0x100;
  sample.TakeUpTo(sample.size() - sizeof(int16_t));
  return *sample.Read<int16_t>();
}

using Device = std::unique_ptr<snd_pcm_t, int (*)(snd_pcm_t*)>;

// A machine without a sound card is not worth a complaint on standard error.
void IgnoreComplaint(const char*, int, const char*, int, const char*, ...) {}

Device OpenDevice(const Sound& sound) {
  static std::once_flag quiet;
  std::call_once(quiet, snd_lib_error_set_handler, IgnoreComplaint);
  snd_pcm_t* opened = nullptr;
  // Without waiting, in case another program holds the card.
  snd_pcm_open(&opened, "default", SND_PCM_STREAM_PLAYBACK, SND_PCM_NONBLOCK);
  Device device(opened, snd_pcm_close);
  if (device &&
      (snd_pcm_nonblock(opened, 0) < 0 ||
       snd_pcm_set_params(opened, SND_PCM_FORMAT_S16, SND_PCM_ACCESS_RW_INTERLEAVED, sound.channels,
                          sound.sample_rate, /*soft_resample=*/1, kLatencyMicroseconds) < 0)) {
    device.reset();
  }
  return device;
}

}  // namespace

std::optional<Sound> DecodeWave(ByteView file) {
  const auto riff = file.Read<ChunkHead>();
  if (!riff || riff->id != "RIFF" || file.TakeUpTo(4).AsText() != "WAVE") return std::nullopt;
  const auto format = FindChunk(file, "fmt ").value_or(ByteView()).Peek<WaveFormat>();
  auto data = FindChunk(file, "data");
  if (!format || !data || format->channels == 0 || format->bits == 0 || format->bits % 8 != 0 ||
      (format->format != kPcmFormat && format->format != kExtensibleFormat)) {
    return std::nullopt;
  }
  Sound sound{static_cast<int>(format->sample_rate), format->channels};
  while (const auto sample = data->Take(format->bits / 8)) {
    sound.samples.push_back(ToSixteenBits(*sample));
  }
  return sound;
}

Sound MakeTone(int hertz, std::chrono::milliseconds length) {
  Sound tone{kToneRate, 1};
  const int count = kToneRate * std::chrono::duration<double>(length).count();
  for (int i = 0; i < count; ++i) {
    const double fade = std::min(std::min(i, count - i) / kToneFadeSamples, 1.0);
    const double wave = std::sin(2 * std::numbers::pi * hertz * i / kToneRate);
    tone.samples.push_back(kToneAmplitude * fade * wave);
  }
  return tone;
}

void PlaySound(const Sound& sound, std::stop_token stop) {
  const Device device = OpenDevice(sound);
  if (!device) return;
  const size_t frames = sound.samples.size() / sound.channels;
  for (size_t played = 0; played < frames;) {
    if (stop.stop_requested()) return;
    const snd_pcm_sframes_t written =
        snd_pcm_writei(device.get(), &sound.samples[played * sound.channels],
                       std::min(kFramesPerWrite, frames - played));
    if (written < 0 && snd_pcm_recover(device.get(), written, /*silent=*/1) < 0) return;
    played += std::max<snd_pcm_sframes_t>(written, 0);
  }
  snd_pcm_drain(device.get());
}

void PlayWaveFile(const Path& path, std::stop_token stop) {
  auto file = File::Open(path);
  if (!file) return;
  if (const auto sound = DecodeWave(file->ReadUpTo(kLongestFile))) PlaySound(*sound, stop);
}

}  // namespace vexa
