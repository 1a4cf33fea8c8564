// Edits the anchors and the pen of one drawn line.
#pragma once

#include "drawing/model/line.h"
#include "ui/layout/dialog.h"

namespace vexa {

class LineColorPanel;
class TDateTimePicker;

// What the user has changed of an anchor, and has yet to be put on the chart's bars.
struct AnchorEdit {
  std::optional<PackedDateTime> stamp;
  std::optional<double> price;
};

class TLinePropertyDlg : public Dialog {
 public:
  // Prices are written as in that chart. OK gives `line` its colour, width and style, and `edits`
  // an entry for each anchor.
  TLinePropertyDlg(QWidget* owner, const CLineContext& context, TLine& line,
                   std::vector<AnchorEdit>& edits);

 private:
  struct AnchorRow {
    PackedDateTime Stamp() const;

    TDateTimePicker* date;
    TDateTimePicker* time;
    TXPEdit* price;
    PackedDateTime shown_stamp;
    QString shown_price;
  };

  QWidget* MakeAnchorRow(size_t index, int decimals);
  bool Commit() override;

  TLine& line_;
  std::vector<AnchorEdit>& edits_;
  const double price_factor_;
  std::vector<AnchorRow> rows_;
  LineColorPanel* color_;
  TXPComboBox* width_;
  TXPComboBox* style_;
};

}  // namespace vexa
