// How the trade window is worked, and how the distributor is reached.
#pragma once

#include <QScrollArea>

namespace vexa {

class LinkButton;
class TradeDesk;

class TradeHelpPage : public QScrollArea {
 public:
  explicit TradeHelpPage(TradeDesk& desk);

 private:
  // The distributor's texts, from usersetting.ini.
  QWidget* LoadUserInfoTexts();
  LinkButton* MakeWebLink(const char* name, const QString& address);

  TradeDesk& desk_;
};

}  // namespace vexa
