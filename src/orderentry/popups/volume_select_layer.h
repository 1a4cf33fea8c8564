// Nine usual volumes to pick from, against a volume field.
#pragma once

#include <array>

#include "orderentry/popups/hover_layer.h"

namespace vexa {

class TVolumeSelectLayer : public HoverLayer {
  Q_OBJECT

 public:
  using Volumes = std::array<int, 9>;
  static constexpr Volumes kUsualVolumes = {1, 2, 3, 5, 10, 20, 50, 100, 200};

  // The buttons are named `stem` and their place, from 1.
  explicit TVolumeSelectLayer(QWidget& owner, const Volumes& volumes = kUsualVolumes,
                              const char* stem = "XPButton");

 Q_SIGNALS:
  // The layer has closed by then.
  void Picked(int volume);
};

}  // namespace vexa
