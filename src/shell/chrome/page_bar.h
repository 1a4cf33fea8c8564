// The bar of pages: a button for each shipped page, and one for all the others.
#pragma once

#include <optional>
#include <vector>

#include <QWidget>

#include "shell/chrome/page_button.h"

namespace vexa {

class PageBar : public QWidget {
  Q_OBJECT

 public:
  static constexpr int kMaxSystemPages = 13;

  PageBar();

  // Without a `current` one among them, the button of the other pages is the current one.
  void SetSystemPages(const QStringList& names, std::optional<int> current);
  PageButton& other_pages() const { return *other_pages_; }

  // Takes the layout and the sizes of the current skin. Along the top, the buttons begin past
  // the `corner` that lies over the tool bar.
  void ApplySkin(int corner);

 Q_SIGNALS:
  // Counts the buttons from 0.
  void SystemPageChosen(int button);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent*) override { Arrange(); }

 private:
  void Arrange();

  std::vector<PageButton*> system_pages_;
  PageButton* other_pages_;
  int corner_ = 0;
};

}  // namespace vexa
