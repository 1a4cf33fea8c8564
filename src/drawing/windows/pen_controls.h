// The three controls by which the user chooses a line's colour, width and style.
#pragma once

#include <QWidget>

#include "platform/os/messages.h"
#include "ui/controls/lists/xp_combo_box.h"
#include "ui/controls/panels.h"

namespace vexa {

class TColorSelectLayer;

// Shows its colour, and drops the palette down at a press.
class LineColorPanel : public TOwnerDrawPanel {
  Q_OBJECT

 public:
  explicit LineColorPanel(Color color);

 Q_SIGNALS:
  void OnPicked(Color color);

 private:
  TColorSelectLayer* layer_;
  Mailbox mailbox_;
};

// Looks like that panel, and leaves the clicks to its owner.
TOwnerDrawPanel* MakeColorSwatch(Color color);

// Their items are sample lines: of the widths from 1, and of the styles from 0. Any other value
// leaves the list without a choice.
TXPComboBox* MakePenWidthList(const char* name, int width, int count = 3);
TXPComboBox* MakePenStyleList(const char* name, int style, int count = 4);

}  // namespace vexa
