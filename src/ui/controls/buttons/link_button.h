// A line of blue, underlined text that is clicked.
#pragma once

#include <QAbstractButton>

namespace vexa {

class LinkButton : public QAbstractButton {
 public:
  LinkButton(const char* name, const QString& text);

  QSize sizeHint() const override;

 protected:
  void paintEvent(QPaintEvent* event) override;
};

}  // namespace vexa
