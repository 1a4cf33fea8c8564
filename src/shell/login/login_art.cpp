#include "shell/login/login_art.h"

#include "platform/gui/paint/image.h"
#include "platform/os/files/path.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr char kOwnFolder[] = ".\\skin\\login";
constexpr char kBrokerFolder[] = ".\\images\\login";

struct FaceList {
  int number;  // In the names of its files.
  int count;
  ImageList LoginArt::* faces;
};

constexpr FaceList kFaceLists[] = {
    {1, 3, &LoginArt::log_in}, {2, 6, &LoginArt::links},     {3, 3, &LoginArt::minimize},
    {4, 3, &LoginArt::quit},   {5, 4, &LoginArt::check_box}, {6, 4, &LoginArt::fields},
};

QImage ReadFirst(std::initializer_list<Path> candidates) {
  for (const Path& path : candidates) {
    if (QImage image = ReadImage(path); !image.isNull()) return image;
  }
  return {};
}

Path OwnPicture(const QString& name) { return Path(kOwnFolder) / name + ".png"; }
Path BrokerPicture(const QString& name) { return Path(kBrokerFolder) / name + ".bmp"; }

}  // namespace

LoginArt LoginArt::LoadSkinImages() {
  LoginArt art;
  art.background = ReadFirst({BrokerPicture("Img1"), ".\\logo.bmp", OwnPicture("Img1")});
  for (const FaceList& list : kFaceLists) {
    for (int i = 0; i < list.count; ++i) {
      const QString name = Format("ImgList%d_%d", list.number, i);
      (art.*list.faces).Add(ReadFirst({BrokerPicture(name), OwnPicture(name)}));
    }
  }
  return art;
}

}  // namespace vexa
