// The widget that a chart is drawn on: a cached image, and what floats over it.
#pragma once

#include <QImage>
#include <QWidget>

namespace vexa {

class TDrawView;

class ChartSurface : public QWidget {
 public:
  explicit ChartSurface(TDrawView& view);

  // While it is not, the surface is blank and takes no input.
  bool live() const { return live_; }
  void set_live(bool live) { live_ = live; }
  int render_count() const { return render_count_; }
  void Invalidate();
  // Changes the image on which the next paint renders the chart.
  void SwapImage(QImage& image);

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  void Render();
  bool PassOn(QEvent& event);

  TDrawView& view_;
  QImage image_;
  int render_count_ = 0;
  bool stale_ = true;
  bool live_ = false;
};

}  // namespace vexa
