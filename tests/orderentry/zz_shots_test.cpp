/*
 * Opens positions, rests orders and fills in a five-level quote, then grabs order panels in
 * successive states and tiles them into one picture. It has no expectations of its own: the output
 * is two PNG files under /tmp. Order matters, as later shots show what earlier clicks and the
 * session lock left behind.
 */
#include "orderentry/ladder/ladder_cursors.h"
#include "panel_fixture.h"
namespace vexa {
using Shots = PanelFixture;
TEST_F(Shots, All) {
  Open(kBuy, 6);
  Market(kRebar, 3206);
  Open(kSell, 2);
  Market(kRebar, 3203);
  Rest(kSell, 2, 3209, OffsetFlag::kClose);
  Rest(kBuy, 3, 3198);
  Rest(kBuy, 5, 3196);
  QuoteRecord& q = *GetQuoteRecord(StockOf(kRebar));
  for (int i = 0; i < 5; ++i) {
    q.bids[i] = {3203 - i, uint32_t(213 + i * 377 % 900)};
    q.asks[i] = {3204 + i, uint32_t(87 + i * 291 % 700)};
  }
  const qreal r = qApp->devicePixelRatio();
  QImage all(QSize(1030, 640) * r, QImage::Format_RGB32);
  all.setDevicePixelRatio(r);
  all.fill(Qt::gray);
  QPainter p(&all);
  int i = 0;
  const auto put = [&](QWidget& w) {
    DrainEvents();
    // Three columns by rows of 212 logical pixels: shot 4, counted from zero, lands at x 345, y
    // 216.
    p.drawPixmap(i % 3 * 340 + 5, i / 3 * 212 + 4, w.grab());
    ++i;
  };
  TOrderPanel* last = nullptr;
  for (PanelKind k :
       {PanelKind::kClassic, PanelKind::kLong, PanelKind::kTriple, PanelKind::kVexa}) {
    last = &Float(k, kRebar);
    put(*last);
  }
  // The loop leaves last on the kVexa panel, so these clicks act on that one.
  Press(*last, "XPCheckBox3");
  Press(*last, "XPButtonLock");
  ClickControl(*last, "XPEditPrice");
  put(*last);
  ClickControl(*last, "XPEditVol");
  put(*last);
  last = &Float(PanelKind::kTriple, kRebar);
  ClickControl(*last, "XPEditPrice");
  put(*last);
  Float(PanelKind::kMouse, kRebar).grab().save("/tmp/p_ladder.png");
  session().Lock();
  put(*last);
  ClickControl(*last, "ImageSoftKey");
  put(Find<QWidget>(*last, "SoftKeyLayer"));
  for (int c = 0; c < 4; ++c)
    p.drawPixmap(820 + c * 40, 450, DrawLadderCursor(LadderCursor(c), r).pixmap());
  p.end();
  all.save("/tmp/p_all.png");
}
}  // namespace vexa
