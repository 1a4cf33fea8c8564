// Nine usual volumes to pick from, against a volume field.
#pragma once

#include "orderentry/popups/hover_layer.h"

namespace vexa {

class TVolumeSelectLayer : public HoverLayer {
  Q_OBJECT

 public:
  explicit TVolumeSelectLayer(QWidget& owner);

 Q_SIGNALS:
  // The layer has closed by then.
  void Picked(int volume);
};

}  // namespace vexa
