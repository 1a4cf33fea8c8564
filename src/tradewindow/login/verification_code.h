// Four digits, drawn askew, that the user types to log in. A click draws others.
#pragma once

#include <array>

#include <QAbstractButton>

#include "platform/os/color.h"

namespace vexa {

class VerificationCode : public QAbstractButton {
 public:
  VerificationCode();

  const QString& code() const { return code_; }
  void Renew();

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  static constexpr int kDigits = 4;

  struct DigitLook {
    Color color = Color::kBlack;
    double degrees = 0;
  };

  QString code_;
  std::array<DigitLook, kDigits> looks_;
};

}  // namespace vexa
