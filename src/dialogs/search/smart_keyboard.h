// The keyboard search: the small window that opens in a corner as soon as the user starts typing.
//
// It lies inside the window that was typed into. A window of its own would get the keyboard only
// once the window manager agrees, and lose the keys struck until then.
#pragma once

#include <optional>

#include <QFrame>
#include <QPointer>

#include "dialogs/search/smart_search.h"
#include "platform/gui/paint/canvas.h"
#include "views/modal_scope.h"

namespace vexa {

class TDrawGrid;
class TXPEdit;

class TSmartKB : public QFrame {
  Q_OBJECT

 public:
  // Shows it with the keyboard and `typed` in it. It closes and deletes itself on Enter, on Esc or
  // on a click elsewhere.
  static TSmartKB& Open(QWidget& window, const QString& typed);
  // Whether that key press is one that starts a search.
  static bool StartsSearch(const QKeyEvent& event);

  const std::vector<SmartHit>& hits() const { return search_.hits(); }

 Q_SIGNALS:
  // It has closed by then.
  void Chosen(const vexa::SmartHit& hit);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  explicit TSmartKB(QWidget& window);

  void Search();
  bool HandleKey(const QKeyEvent& key);
  void Choose();
  void Dismiss();
  void FitColumns();
  void DrawCell(Canvas& canvas, int col, int row, const Rect& cell, bool selected) const;

  SmartSearch search_;
  TXPEdit* edit_;
  TDrawGrid* grid_;
  QPointer<QWidget> old_focus_;
  std::optional<ModalScope> modal_{std::in_place};
};

}  // namespace vexa
