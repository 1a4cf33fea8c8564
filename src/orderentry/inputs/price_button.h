// The buttons that place an order.
#pragma once

#include "orderentry/inputs/order_press.h"
#include "ui/controls/buttons/xp_button.h"

namespace vexa {

class OrderButton : public TXPButton {
  Q_OBJECT

 public:
  OrderButton(const char* name, const QString& caption, int caption_height);

  // What each press does, and on what.
  void OnPress(const TradeSession& session, OrderPress::Target target, OrderPress::Action action);
  void PressByKey(const QKeyEvent& key) { press_->PressByKey(key); }
  // The trader still has to press it.
  void PutPointerHere();

 private:
  OrderPress* press_ = nullptr;
};

// One that shows, in a band above its caption, the price that it would order at.
class PriceButton : public OrderButton {
  Q_OBJECT

 public:
  PriceButton(const char* name, const QString& caption, Color color);

  const QString& band() const { return band_; }
  // The price, or why there is none.
  void SetBand(const QString& text);
  void SetBandFont(const Font& font) { band_font_ = font; }

 private:
  void DrawFace(Canvas& canvas, const Rect& face) const;

  Color color_;
  QString band_;
  Font band_font_;
};

}  // namespace vexa
