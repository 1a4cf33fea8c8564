// Brings what the server has to say before the user: texts, pop-up messages and headlines.
#pragma once

#include <QPointer>
#include <QWidget>

namespace vexa {

enum class MessageSubtype : uint16_t;
struct NewsLineArrived;
class TMFrame;

class FrameNews {
 public:
  explicit FrameNews(TMFrame& frame);

 private:
  void OnMessages(MessageSubtype subtype);
  void AddHeadline(const NewsLineArrived& line);
  void OpenHeadline(const QString& title);

  TMFrame& frame_;
  QPointer<QWidget> popup_;
};

}  // namespace vexa
