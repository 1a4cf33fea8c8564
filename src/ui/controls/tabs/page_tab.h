// A strip of page titles on slanted tabs that hang from its top edge, with a spin button at
// either end for when they do not all fit.
#pragma once

#include <vector>

#include <QStringList>
#include <QWidget>

#include "platform/gui/paint/font.h"
#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"

namespace vexa {

class Canvas;

class TVXPageTab : public QWidget {
  Q_OBJECT

 public:
  static constexpr int kMaxTitles = 128;

  struct Look {
    Font font = Font::FromPoints(u"Tahoma", 9, kFontBold);
    Color color = Color::kDesktop;
    Color font_color = Color::kWhite;
    Color active_font_color = Color::kBlue;
    Color border_color = Color::kGray;
    Color arrow_color = Color::kBlack;
    Color button_color = Color::kSilver;
    Color active_button_color = Color::kBlack;
    int slope = 4;
  };

  explicit TVXPageTab(QWidget* parent = nullptr);

  const Look& look() const { return look_; }
  void SetLook(const Look& look);

  const QStringList& Titles() const { return titles_; }
  // These two make the first title the active one, without OnTitleChange.
  void SetTitles(const QStringList& titles);
  void ClearTitle() { SetTitles({}); }
  void AddTitle(const QString& title);

  int ActiveTabItem() const { return active_; }
  void SetActiveTabItem(int index);

  // Empty for a title that does not show. The one before the first visible title shows its edge.
  Rect TabRect(int index) const;

  QSize sizeHint() const override;

 Q_SIGNALS:
  void OnTitleChange(int index);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent*) override { CalculateTabRects(); }
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  enum class Spin { kNone, kLeft, kRight };
  struct Tab {
    int index;
    Rect rect;
  };

  Rect SpinRect(Spin spin) const;
  int TabWidth(int index) const;
  int RightLimit() const { return SpinRect(Spin::kRight).left - look_.slope; }
  bool IsCut(const Tab& tab) const { return tab.rect.Width() < TabWidth(tab.index); }
  void CalculateTabRects();

  void Scroll(Spin spin);
  void ScrollToEndWith(int index);

  void PaintSpinButton(Canvas& canvas, Spin spin) const;
  void PaintTab(Canvas& canvas, const Tab& tab) const;
  void PaintShape(Canvas& canvas, const Tab& tab) const;

  Look look_;
  QStringList titles_;
  std::vector<Tab> tabs_;
  int first_visible_ = 0;
  int active_ = 0;
  Spin pressed_spin_ = Spin::kNone;
};

}  // namespace vexa
