#include "orderentry/popups/volume_select_layer.h"

#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kVolumesAcross = 3;
// Neighbours share their border.
constexpr QSize kVolumeButtonSize(26, 25);
constexpr QSize kVolumePitch(25, 24);

}  // namespace

TVolumeSelectLayer::TVolumeSelectLayer(QWidget& owner, const Volumes& volumes, const char* stem)
    : HoverLayer(owner) {
  Named("VolumeSelectLayer", this);
  int index = 0;
  for (const int volume : volumes) {
    const QPoint corner(index % kVolumesAcross * kVolumePitch.width(),
                        index / kVolumesAcross * kVolumePitch.height());
    const QByteArray name = stem + QByteArray::number(++index);
    TXPButton* button = MakeButton(name, QString::number(volume), this, [this, volume] {
      hide();
      Q_EMIT Picked(volume);
    });
    button->setParent(this);
    button->setFocusPolicy(Qt::NoFocus);
    button->setGeometry({corner, kVolumeButtonSize});
  }
  setFixedSize(kVolumePitch * (kVolumesAcross - 1) + kVolumeButtonSize);
}

}  // namespace vexa
