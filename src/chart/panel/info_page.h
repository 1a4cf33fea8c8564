// The page 资: the terms and figures of a bond or an option.
#pragma once

#include <span>

#include "chart/chart_view.h"
#include "chart/figures/info_rows.h"

namespace vexa {

class TScrollBar;

class InfoPage : public QWidget {
 public:
  InfoPage(const TDrawView& view, QWidget* parent);

  // Works the rows out afresh, and repaints if they differ.
  void Refresh();
  const std::vector<InfoRow>& rows() const { return rows_; }
  // Those that have room in full, from where the page is scrolled to.
  std::span<const InfoRow> ShownRows() const;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent*) override { FitScrollBar(); }

 private:
  int PageRows() const;
  void FitScrollBar();

  const TDrawView& view_;
  TScrollBar* scroll_bar_;
  std::vector<InfoRow> rows_;
};

}  // namespace vexa
