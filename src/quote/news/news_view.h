// The news view. For all its life it is either a web page or the list of headlines.
#pragma once

#include "quote/news/info_view.h"

class QLabel;

namespace vexa {

class NewsListFace;

class TMsgForm : public InfoView {
 public:
  explicit TMsgForm(const ViewSetup& setup);

  void Notify(const ViewNotice& notice) override;
  void Print() override;
  void InitView() override;
  void ApplyStyle() override;
  void OnActivated() override;
  bool KeepsKey(const QKeyEvent& key) const override;

 protected:
  void resizeEvent(QResizeEvent* event) override;

 private:
  void MakeWebFace(const QString& address);
  void MakeListFace();

  // One of these is null.
  QLabel* waiting_hint_ = nullptr;
  NewsListFace* list_ = nullptr;
};

}  // namespace vexa
