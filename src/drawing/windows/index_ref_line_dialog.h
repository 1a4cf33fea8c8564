// Edits the values at which an indicator's pane has a level line.
#pragma once

#include "indicator/indicator.h"
#include "ui/layout/dialog.h"

namespace vexa {

class TStringGrid;

// The first number in a text, wherever it begins.
std::optional<IndexRefLine> ParseRefLine(const QString& text);

class TIndexRefLineDlg : public Dialog {
 public:
  // In the order of the cells, repeats included, and as they were where nothing is typed. Nothing
  // when it is cancelled.
  static std::optional<std::vector<IndexRefLine>> Execute(QWidget* owner,
                                                          std::span<const IndexRefLine> lines);

  TIndexRefLineDlg(QWidget* owner, std::span<const IndexRefLine> lines);

  std::vector<IndexRefLine> lines() const;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  TStringGrid* MakeValueGrid(const char* name, int first, std::span<const IndexRefLine> lines);

  std::vector<IndexRefLine> shown_;
  std::array<TStringGrid*, 2> grids_;
};

}  // namespace vexa
