// The strip above an option board: the selectors of underlying and month, and the underlying's
// figures.
#pragma once

#include <vector>

#include <QWidget>

#include "core/time/packed_time.h"
#include "platform/gui/paint/font.h"
#include "quote/columns/cell.h"

namespace vexa {

class TXPComboBox;

class BoardHeader : public QWidget {
  Q_OBJECT

 public:
  static constexpr int kHeight = 40;

  explicit BoardHeader(QWidget& board);

  // Lists what has options now, and chooses the option's series or else the very first.
  void ChooseSeriesOf(STKPTR option);
  // Of the chosen series. Empty, and no instrument, while there is none.
  std::vector<STKPTR> SeriesOptions() const;
  STKPTR underlying() const { return underlying_; }

  struct Item {
    QStringView label;
    Cell value;
  };
  // What follows the selectors.
  std::vector<Item> Items() const;
  // Whether an option's expiry date is news to the strip.
  bool ShowsOtherExpiryThan(STKPTR option) const;

  void ApplyStyle(const Font& font);

 Q_SIGNALS:
  // These are the user's doing.
  void SeriesChosen();
  void SelectorOpened();
  void DoubleClicked();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

 private:
  void FillMonthList(GbkView chosen);
  void FollowSelectors();
  void PlaceSelectors();
  Gbk variety() const;
  Gbk series() const;
  PackedDateTime SeriesExpiry() const;
  // Half a Chinese character.
  int unit() const { return font_.Width(u"测") / 2; }

  TXPComboBox* variety_selector_;
  TXPComboBox* month_selector_;
  Font font_;
  STKPTR underlying_;
  PackedDateTime shown_expiry_;
};

}  // namespace vexa
