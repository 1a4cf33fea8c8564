// The display settings of the market side: all pages with their list, or one page for a view.
//
// Nothing is saved before OK but the two font zooms and the look of a table's selected row, which
// show behind the dialog at once.
#pragma once

#include <functional>

#include "ui/layout/dialog.h"
#include "views/records/view_attr.h"

class QStackedWidget;

namespace vexa {

class ChartPage;
class OptionPage;
class TXPListBox;

enum class OptionsPage { kLook, kQuotes, kCharts, kStatusBar, kSystem };

struct OptionsSetup {
  OptionsPage page = OptionsPage::kLook;
  bool show_list = true;
  // Without the list: the view for which the dialog is opened, and its instrument.
  ViewType view = ViewType::kEmpty;
  STKPTR stock = {};
};

// What the dialog asks of the main frame.
struct OptionsHost {
  std::function<void()> restyle_quote_views;
  std::function<void()> start_color_program;
};

class TQuoteOptionDlg : public Dialog {
 public:
  TQuoteOptionDlg(QWidget* owner, const OptionsSetup& setup, const OptionsHost& host);

 private:
  void AddPage(const QString& title, OptionPage* page);
  void SelectPage(int index);
  void ConfigureForView(const OptionsSetup& setup);
  void LoadSettings(bool system_only);
  bool Commit() override;

  TXPListBox* list_;
  QStackedWidget* stack_;
  ChartPage* chart_page_;
  // That the user can see: the others are neither restored nor saved.
  std::vector<OptionPage*> pages_;
};

}  // namespace vexa
