// The top of the information panel. A click on one of its prices hands that to the order panels.
#pragma once

#include "chart/chart_view.h"
#include "chart/figures/quote_layout.h"

namespace vexa {

class QuoteBlock : public QWidget {
 public:
  QuoteBlock(TDrawView& view, PriceDisplay& display, QWidget* parent);

  // It keeps to the room, and stays as low as is wanted if it can.
  void FitInto(QSize room, int wanted_height);
  // Takes up the quote as it is now, with the height that it needs. Only what differs is repainted.
  void PaintQuoteBlock();
  const QuoteLayout& shown() const { return shown_; }

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void leaveEvent(QEvent*) override { Hover(std::nullopt); }

 private:
  void Hover(std::optional<int> zone);
  void ToggleConversion();
  [[nodiscard]] bool FillOrderPriceFromQuote(QPoint at);

  TDrawView& view_;
  PriceDisplay& display_;
  QSize room_;
  int wanted_height_ = 0;
  QuoteLayout shown_;
  std::optional<int> hovered_zone_;
  // The instrument of which the last click handed over a price.
  std::optional<STKPTR> priced_stock_;
};

}  // namespace vexa
