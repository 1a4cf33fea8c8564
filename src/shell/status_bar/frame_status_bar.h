// The status bar. From left to right: three indices, the news ticker, the name of the page, the
// state of the links and the clock. Its background shows through them.
#pragma once

#include <QImage>
#include <QWidget>

namespace vexa {

struct FrameHooks;
class FrameLayout;
class IndexPanel;
class LinkSupervisor;
class NewsTicker;
class SettingsCommands;
class TOwnerDrawPanel;
class ViewNavigator;

class FrameStatusBar : public QWidget {
  Q_OBJECT

 public:
  FrameStatusBar(FrameHooks& hooks, FrameLayout& layout, const LinkSupervisor& links,
                 ViewNavigator& navigator, SettingsCommands& settings);

  NewsTicker& ticker() const { return *ticker_; }

  bool Shown() const { return !isHidden(); }
  // The choice is saved.
  void Show(bool shown);

  // An empty name hides its panel.
  void ShowPageName(const QString& name);

 Q_SIGNALS:
  void PageMenuWanted(QPoint global);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent*) override { FitIndexPanel(); }

 private:
  void SetUpPageNamePanel();
  void ApplySkin();
  void FitIndexPanel();

  IndexPanel* indices_;
  NewsTicker* ticker_;
  TOwnerDrawPanel* page_name_panel_;
  QWidget* link_;
  QWidget* clock_;
  QString page_name_;
  QImage background_;
};

}  // namespace vexa
