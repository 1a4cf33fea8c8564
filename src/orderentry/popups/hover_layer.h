// A choice that opens against an input and leaves it the keyboard. It closes when the pointer
// leaves the two, at a key, and when the input or its window goes elsewhere.
#pragma once

#include <QPointer>
#include <QWidget>

namespace vexa {

class HoverLayer : public QWidget {
  Q_OBJECT

 public:
  // It lasts no longer than its owner, but lies on the owner's window so that no panel clips it.
  explicit HoverLayer(QWidget& owner);

  // It takes the other side of the control where the window has no room for it.
  void ShowAt(QWidget& control, Qt::Alignment align = Qt::AlignLeft, bool above = false);

  // For a part of a layer, the input that it is open against; otherwise the widget itself.
  static const QWidget* StandsFor(const QWidget* widget);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void showEvent(QShowEvent* event) override;
  void hideEvent(QHideEvent* event) override;

 private:
  bool IsEndedBy(const QObject& watched, const QEvent& event) const;

  QPointer<QWidget> control_;
};

}  // namespace vexa
