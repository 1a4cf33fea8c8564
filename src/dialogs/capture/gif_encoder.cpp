#include "dialogs/capture/gif_encoder.h"

#include <gif_lib.h>

#include <array>

namespace vexa {
namespace {

constexpr int kBitsPerPixel = 8;
using Palette = std::array<GifColorType, 1 << kBitsPerPixel>;

Palette PaletteOf(const QImage& indexed) {
  Palette palette{};
  std::ranges::transform(indexed.colorTable(), palette.begin(), [](QRgb color) {
    return GifColorType{static_cast<GifByteType>(qRed(color)),
                        static_cast<GifByteType>(qGreen(color)),
                        static_cast<GifByteType>(qBlue(color))};
  });
  return palette;
}

int AppendOutput(GifFileType* gif, const GifByteType* bytes, int count) {
  static_cast<QByteArray*>(gif->UserData)->append(reinterpret_cast<const char*>(bytes), count);
  return count;
}

bool PutPicture(GifFileType* gif, QImage indexed) {
  Palette palette = PaletteOf(indexed);
  const ColorMapObject colors{static_cast<int>(palette.size()), kBitsPerPixel, false,
                              palette.data()};
  const int width = indexed.width();
  const int height = indexed.height();
  bool ok = EGifPutScreenDesc(gif, width, height, kBitsPerPixel, 0, &colors) == GIF_OK &&
            EGifPutImageDesc(gif, 0, 0, width, height, false, nullptr) == GIF_OK;
  for (int y = 0; ok && y < height; ++y)
    ok = EGifPutLine(gif, indexed.scanLine(y), width) == GIF_OK;
  return ok;
}

}  // namespace

QByteArray EncodeGif(const QImage& picture) {
  QByteArray content;
  GifFileType* gif = EGifOpen(&content, AppendOutput, nullptr);
  if (!gif) return {};
  const bool put = PutPicture(gif, picture.convertToFormat(QImage::Format_Indexed8));
  const bool closed = EGifCloseFile(gif, nullptr) == GIF_OK;
  return put && closed ? content : QByteArray();
}

}  // namespace vexa
