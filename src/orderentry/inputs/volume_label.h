// A label for a number of lots, which a double click takes over.
#pragma once

#include <optional>

#include <QLabel>

namespace vexa {

class VolumeLabel : public QLabel {
  Q_OBJECT

 public:
  // Its text never makes the layout move.
  explicit VolumeLabel(const char* name, Qt::Alignment align = Qt::AlignLeft);

  // With one "%d". Empty while the number is not known.
  void ShowLots(const char* format, std::optional<int> lots);

 Q_SIGNALS:
  void OnDblClick();

 protected:
  void mouseDoubleClickEvent(QMouseEvent* event) override;
};

}  // namespace vexa
