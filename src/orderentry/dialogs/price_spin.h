// A dialog's field for a price, with arrows that step it by ticks. While it has the keyboard, so
// does the wheel, anywhere in its window.
#pragma once

#include <functional>

#include "tradesession/contracts/contract_info.h"
#include "ui/controls/buttons/xp_up_down.h"
#include "ui/controls/edits/xp_edit.h"

namespace vexa {

class PriceSpin : public QWidget {
  Q_OBJECT

 public:
  // Where the first step of an empty field lands.
  enum class Start { kAtTheBook, kAtLastPrice, kAtOneTick };
  // Nothing is stepped while it gives null.
  using Contract = std::function<const CContractInfo*()>;

  PriceSpin(const char* edit_name, const char* arrows_name, Contract contract, Start start);

  TXPEdit& edit() const { return *edit_; }
  // 0 for none.
  double Price() const;
  void SetPrice(double price);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void RefuseStrayPaste();
  double StepBase(const CContractInfo& contract, SpinDirection way) const;
  void Step(SpinDirection way);

  TXPEdit* edit_;
  Contract contract_;
  Start start_;
  QString accepted_;
  int wheel_rest_ = 0;
};

}  // namespace vexa
