// A click on a field that is grey for want of a choice makes that choice, and then lands as on any
// other field. In no case does the keyboard stay in the field before, where the number typed next
// would go.
#pragma once

#include <functional>

#include <QObject>

class QWidget;

namespace vexa {

class GreyField : public QObject {
 public:
  // `choose` does nothing where the choice is not on offer. The field owns this.
  GreyField(QWidget* field, std::function<void()> choose);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  QWidget& field_;
  std::function<void()> choose_;
};

}  // namespace vexa
