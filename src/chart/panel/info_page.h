// The page 资: the terms and figures of a bond or an option.
#pragma once

#include "chart/chart_view.h"
#include "chart/figures/info_rows.h"

namespace vexa {

class InfoPage : public QWidget {
 public:
  InfoPage(const TDrawView& view, QWidget* parent);

  // Works the rows out afresh, and repaints if they differ.
  void Refresh();
  const std::vector<InfoRow>& rows() const { return rows_; }

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  const TDrawView& view_;
  std::vector<InfoRow> rows_;
};

}  // namespace vexa
