// Brings what the server has to say before the user: texts, pop-up messages and headlines.
#pragma once

#include <QPointer>
#include <QWidget>

#include "shell/news/server_texts.h"

namespace vexa {

enum class MessageSubtype : uint16_t;
class CommandExecutor;
struct FrameHooks;
class FrameMenus;
class FramePage;
class Mailbox;
struct NewsLineArrived;
class NewsTicker;
class ViewNavigator;

class FrameNews {
 public:
  FrameNews(QWidget& window, FrameHooks& hooks, Mailbox& mailbox, FramePage& page,
            ViewNavigator& navigator, NewsTicker& ticker);

  void BindItems(FrameMenus& menus, CommandExecutor& commands);

 private:
  void OnMessages(MessageSubtype subtype);
  void AddHeadline(const NewsLineArrived& line);
  void OpenHeadline(const QString& title);

  QWidget& window_;
  FramePage& page_;
  ViewNavigator& navigator_;
  NewsTicker& ticker_;
  ServerTexts texts_;
  QPointer<QWidget> popup_;
};

}  // namespace vexa
