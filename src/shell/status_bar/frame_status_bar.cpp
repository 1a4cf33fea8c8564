/*
 * Lays out the panels of the status bar in one row over a background joined from two skin
 * pictures. The ticker alone stretches, so it gets what the panels of fixed width leave over. The
 * width of the index panel is worked out anew at each resize and each change of the page name,
 * because it has to give way in a narrow bar. The page name and the background are kept as members
 * and read when painting, so a change needs only a new value and an update.
 */
#include "shell/status_bar/frame_status_bar.h"

#include <QBoxLayout>

#include "core/settings/configure_mgr.h"
#include "core/settings/int_setting.h"
#include "core/settings/theme.h"
#include "platform/gui/paint/canvas.h"
#include "platform/gui/paint/image.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_layout.h"
#include "shell/link/link_panel.h"
#include "shell/status_bar/index_panel.h"
#include "shell/status_bar/news_ticker.h"
#include "ui/controls/panels.h"
#include "ui/skin/skin.h"

namespace vexa {
namespace {

constexpr IntSetting kStatusBarShown{ConfigFile::kSetting, "Parameter", "StatusBar", 1};

constexpr int kUsualHeight = 30;
// Three slots of 228 pixels in the index panel come to 684, so all of them fit.
constexpr int kIndexPanelWidth = 686;
// A bar of at most this width has no room for the ticker.
constexpr int kNarrowBar = 803;
constexpr QSize kPageNameSize{84, 16};
constexpr int kPageNameFontHeight = 14;
constexpr int kPageNameLeft = 2;
constexpr int kClockWidth = 44;
constexpr int kClockFontHeight = 16;

// Holds no time of its own: each second only asks for a repaint, which reads the clock. A late
// repaint thus still shows the right minute.
class ClockPanel : public QWidget {
 public:
  ClockPanel(FrameHooks& hooks, QWidget* parent) : QWidget(parent) {
    setObjectName("Panel6");
    setFixedWidth(kClockWidth);
    hooks.each_second.Add(SecondStage::kClock, [this](uint32_t) { update(); });
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    const CalendarTime now = ChinaNow();
    Canvas canvas(this);
    canvas.SetFont({u"Arial", kClockFontHeight});
    canvas.Text(Rect(rect()).Moved(1, 0), Format("%02d:%02d", now.hour, now.minute),
                CurrentSkin().colors.status_text, kTextVCenter);
  }
};

}  // namespace

// The panels are children of the bar, and Qt deletes them with it.
FrameStatusBar::FrameStatusBar(FrameHooks& hooks, FrameLayout& layout, const LinkSupervisor& links,
                               ViewNavigator& navigator, SettingsCommands& settings)
    : indices_(new IndexPanel(hooks, navigator, settings, this)),
      ticker_(new NewsTicker(this)),
      page_name_panel_(new TOwnerDrawPanel(this)),
      link_(new LinkPanel(hooks, links, this)),
      clock_(new ClockPanel(hooks, this)) {
  setObjectName("StatusBar");
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins({});
  row->setSpacing(0);
  // The layout is not to force a size on the bar, which has to follow the frame even when that is
  // narrow.
  row->setSizeConstraint(QLayout::SetNoConstraint);
  for (auto* panel :
       std::initializer_list<QWidget*>{indices_, ticker_, page_name_panel_, link_, clock_}) {
    row->addWidget(panel, panel == ticker_ ? 1 : 0);
  }
  SetUpPageNamePanel();

  // Called once by hand, as the hook only tells of later changes.
  ApplySkin();
  hooks.skin_changed.Add([this] { ApplySkin(); });
  // This panel draws with the theme's colors rather than the skin's, so it needs a repaint of its
  // own.
  hooks.style_changed.Add([this] { page_name_panel_->update(); });
  layout.Place(FramePlace::kStatusBar, *this);
  setVisible(kStatusBarShown.IsOn());
}

// The panel starts hidden and appears with the first name that is not empty.
void FrameStatusBar::SetUpPageNamePanel() {
  TOwnerDrawPanel* panel = page_name_panel_;
  panel->setObjectName("Panel3");
  panel->setFixedSize(kPageNameSize);
  panel->hide();
  connect(panel, &TOwnerDrawPanel::OnDraw, this, [this](Canvas& canvas, const Rect& rect) {
    canvas.Fill(rect, ThemeColors[ThemeColor::kPageNameBackground]);
    canvas.SetFont({u"Tahoma", kPageNameFontHeight, kFontBold});
    canvas.Text(rect.Moved(kPageNameLeft, 0), page_name_, ThemeColors[ThemeColor::kPageNameText],
                kTextVCenter);
  });
  // A left click and a request for a context menu raise the same signal. It carries the screen
  // point one pixel to the right of the panel, level with its top; the menu itself is left to
  // whoever listens.
  const auto want_menu = [this, panel] {
    Q_EMIT PageMenuWanted(panel->mapToGlobal(QPoint(panel->width() + 1, 0)));
  };
  panel->setContextMenuPolicy(Qt::CustomContextMenu);
  connect(panel, &TOwnerDrawPanel::OnLButtonUp, this, want_menu);
  connect(panel, &QWidget::customContextMenuRequested, this, want_menu);
}

void FrameStatusBar::Show(bool shown) {
  setVisible(shown);
  kStatusBarShown.SetOrTell(shown);
}

void FrameStatusBar::ShowPageName(const QString& name) {
  page_name_ = name;
  page_name_panel_->setVisible(!name.isEmpty());
  page_name_panel_->update();
  FitIndexPanel();
}

void FrameStatusBar::ApplySkin() {
  const int height = CurrentSkin().sizes.status_bar_height;
  // A skin that sets no positive height gets the usual one.
  setFixedHeight(height > 0 ? height : kUsualHeight);
  // Emptied so that the next paint joins the new skin's pictures, as the size alone would not show
  // that they changed.
  background_ = {};
  update();
}

// Say the links take 120 pixels and a page name is shown. A bar of 1000 leaves 1000 - 120 - 44 -
// 84 = 752, so the indices get their 686 and the ticker 66. A bar of 803 leaves 555, all of it for
// the indices.
void FrameStatusBar::FitIndexPanel() {
  // Goes by the name and not by the panel's visibility, which is also false while the bar itself
  // is hidden.
  const int page_name = page_name_.isEmpty() ? 0 : kPageNameSize.width();
  const int room = std::max(width() - link_->width() - clock_->width() - page_name, 0);
  indices_->setFixedWidth(width() > kNarrowBar ? std::min(kIndexPanelWidth, room) : room);
}

void FrameStatusBar::paintEvent(QPaintEvent*) {
  if (!ImageFits(background_, *this, size())) {
    const SkinPictures& pictures = CurrentSkin().pictures;
    background_ = JoinPictures(*this, pictures.left_bottom, pictures.right_bottom);
  }
  Canvas(this).Image({}, background_);
}

}  // namespace vexa
