#include "orderentry/popups/volume_select_layer.h"

#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kUsualVolumes[] = {1, 2, 3, 5, 10, 20, 50, 100, 200};
constexpr int kVolumesAcross = 3;
// Neighbours share their border.
constexpr QSize kVolumeButtonSize(26, 25);
constexpr QSize kVolumePitch(25, 24);

}  // namespace

TVolumeSelectLayer::TVolumeSelectLayer(QWidget& owner) : HoverLayer(owner) {
  Named("VolumeSelectLayer", this);
  int index = 0;
  for (const int volume : kUsualVolumes) {
    const QPoint corner(index % kVolumesAcross * kVolumePitch.width(),
                        index / kVolumesAcross * kVolumePitch.height());
    const QByteArray name = "XPButton" + QByteArray::number(++index);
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
