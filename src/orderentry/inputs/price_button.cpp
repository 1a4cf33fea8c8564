#include "orderentry/inputs/price_button.h"

#include "orderentry/panel_look.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kPriceButtonHeight = 63;
constexpr int kPriceCaptionHeight = 26;
constexpr Color kPriceButtonGray = ToColor(0x99A8AC);
constexpr int kBandRuleGap = 2;
constexpr int kBandCaptionGap = 7;

constexpr int BandHeightOf(int face_height) { return face_height * 5 / 14; }

}  // namespace

OrderButton::OrderButton(const char* name, const QString& caption, int caption_height) {
  Named(name, this);
  setText(caption);
  setFont(BoldPanelFont(caption_height));
}

void OrderButton::OnPress(const TradeSession& session, OrderPress::Target target,
                          OrderPress::Action action) {
  press_ = new OrderPress(*this, session, std::move(target), std::move(action));
}

void OrderButton::PutPointerHere() {
  QCursor::setPos(mapToGlobal(rect().center()));
  press_->OnPointerPutHere();
}

PriceButton::PriceButton(const char* name, const QString& caption, Color color)
    : OrderButton(name, caption, kPriceCaptionHeight),
      color_(color),
      band_font_(u"宋体", kPanelNumberHeight, kFontBold) {
  setFixedHeight(kPriceButtonHeight);
  setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
  connect(this, &TXPButton::OnDrawCaption, this, &PriceButton::DrawFace);
}

void PriceButton::SetBand(const QString& text) {
  if (std::exchange(band_, text) != text) update();
}

void PriceButton::DrawFace(Canvas& canvas, const Rect& face) const {
  const Color color = isEnabled() ? color_ : kPriceButtonGray;
  const int bottom = face.top + BandHeightOf(face.Height());
  canvas.Text({face.left, bottom + kBandCaptionGap, face.right, face.bottom}, text(), color,
              kTextHCenter);
  canvas.Line(face.left + kBandRuleGap, bottom + kBandRuleGap, face.right - kBandRuleGap,
              bottom + kBandRuleGap, kPriceButtonGray);
  canvas.SetFont(band_font_);
  canvas.Text({face.left, face.top, face.right, bottom}, band_, color,
              kTextHCenter | kTextBottom | kTextEllipsis);
}

}  // namespace vexa
