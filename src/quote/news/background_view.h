// The F10 view: the background server's page on an instrument.
#pragma once

#include "quote/news/info_view.h"

namespace vexa {

class TTextForm : public InfoView {
 public:
  explicit TTextForm(const ViewSetup& setup);

  void Notify(const ViewNotice& notice) override;
  void InitView() override;

 protected:
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  WebView& browser_ = FillWithBrowser("CppWebBrowser1");
};

}  // namespace vexa
