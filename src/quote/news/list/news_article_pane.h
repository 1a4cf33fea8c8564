// The pane that takes the place of the news list to show the text of one item.
#pragma once

#include "quote/news/link_text.h"

namespace vexa {

class InfoView;

class NewsArticlePane : public LinkText {
  Q_OBJECT

 public:
  explicit NewsArticlePane(InfoView& view);

  QStringList Lines() const { return toPlainText().split(u'\n'); }

 Q_SIGNALS:
  // The user wants the list back.
  void Left();

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  void Copy() const;
  void SaveAs();

  InfoView& view_;
  std::optional<uint32_t> last_click_;
};

}  // namespace vexa
