#include "dialogs/capture/picture_file.h"

#include <QBuffer>

#include "dialogs/capture/gif_encoder.h"
#include "platform/gui/file_dialog.h"
#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"

namespace vexa {
namespace {

// Figures and thin lines blur at the usual quality.
constexpr int kJpegQuality = 92;
constexpr int kUsualQuality = -1;

struct FormatInfo {
  const char* filter;
  const char* extension;
};

// By PictureFormat. The last brackets of a filter are what the file dialog matches names with.
constexpr FormatInfo kFormats[] = {
    {"PNG(*.PNG) 推荐选用的格式 (*.png)", "png"},
    {"JPG(*.JPG) (*.jpg)", "jpg"},
    {"位图(*.BMP) (*.bmp)", "bmp"},
    {"GIF(*.GIF) (*.gif)", "gif"},
};

const char* ExtensionOf(PictureFormat format) {
  return kFormats[static_cast<int>(format)].extension;
}

QString WithExtension(const QString& name, PictureFormat format) {
  const QString extension = Format(".%s", ExtensionOf(format));
  return name.endsWith(extension, Qt::CaseInsensitive) ? name : name + extension;
}

std::optional<PictureFile> RunSaveDialog(QWidget& owner) {
  QStringList filters;
  for (const FormatInfo& format : kFormats) filters << format.filter;
  auto* dialog = new QFileDialog(&owner, "保存图片", QDir::currentPath());
  dialog->setAcceptMode(QFileDialog::AcceptSave);
  dialog->setOption(QFileDialog::DontConfirmOverwrite);
  dialog->setNameFilters(filters);

  PictureFormat format{};
  QObject::connect(dialog, &QFileDialog::fileSelected, [&] {
    format = static_cast<PictureFormat>(
        std::max<qsizetype>(filters.indexOf(dialog->selectedNameFilter()), 0));
  });
  const QString name = ChooseFile(dialog);
  if (name.isEmpty()) return std::nullopt;
  return PictureFile{WithExtension(name, format), format};
}

// Empty on failure.
QByteArray Encode(const QImage& picture, PictureFormat format) {
  if (format == PictureFormat::kGif) return EncodeGif(picture);
  QBuffer buffer;
  const int quality = format == PictureFormat::kJpeg ? kJpegQuality : kUsualQuality;
  return picture.save(&buffer, ExtensionOf(format), quality) ? buffer.data() : QByteArray();
}

}  // namespace

std::optional<PictureFile> AskForPictureFile(QWidget& owner) {
  const QPointer<QWidget> alive(&owner);
  while (alive) {
    std::optional<PictureFile> file = RunSaveDialog(owner);
    if (!file || !PathExists(file->path)) return file;
    if (Confirm(Format("文件 %s 已存在，覆盖吗？  ", file->path.text()))) return file;
  }
  return std::nullopt;
}

void SavePicture(const QImage& picture, const PictureFile& file) {
  const QByteArray content = Encode(picture, file.format);
  if (content.isEmpty()) {
    ShowError("保存图片失败。  ", "提示");
  } else if (!SaveFile(file.path, ByteView(content.data(), content.size()))) {
    ShowError("无法写入文件，保存图片失败。  ", "提示");
  }
}

}  // namespace vexa
