// The status bar's link panel: the product's short title, along which a highlight walks while the
// links are up, and an antenna that tells their state. Its hint is the state in words.
#pragma once

#include <QWidget>

namespace vexa {

class Canvas;
struct FrameHooks;
class LinkSupervisor;

// It has a fixed width, and its parent's background shows through.
class LinkPanel : public QWidget {
 public:
  // It must last as long as the frame's timer runs.
  LinkPanel(FrameHooks& hooks, const LinkSupervisor& links, QWidget* parent);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  static constexpr int kNoHighlight = -1;

  void OnStateChanged();
  void AdvanceHighlight();
  void PaintAntenna(Canvas& canvas, QPoint origin) const;

  const LinkSupervisor& links_;
  const QString title_;
  int highlight_ = kNoHighlight;
};

}  // namespace vexa
