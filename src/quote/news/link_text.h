// A read-only text whose web addresses open in the browser when clicked.
#pragma once

#include "ui/controls/edits/xp_memo.h"

namespace vexa {

class LinkText : public TXPRichEdit {
 public:
  explicit LinkText(QWidget* parent = nullptr);

  // Plain text: markup in it shows as it is written.
  void SetText(const QString& text);

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
};

inline constexpr int kMaxLinkLength = 511;

}  // namespace vexa
