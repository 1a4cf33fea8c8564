#include "tradewindow/settings/settings_list.h"

#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kSettingsListFontHeight = 15;
constexpr int kSettingsListRowHeight = 20;

}  // namespace

TXPListBox* MakeSettingsList(const char* name, int columns) {
  auto* list = Make<TXPListBox>(name);
  list->setFont(Font(u"宋体", kSettingsListFontHeight).ToQFont());
  list->SetItemHeight(kSettingsListRowHeight);
  list->SetColumns(columns);
  return list;
}

void ShowSettingsRows(TXPListBox& list, const QStringList& texts) {
  while (list.count() > texts.size()) delete list.takeItem(list.count() - 1);
  for (int row = 0; row < list.count(); ++row) list.item(row)->setText(texts[row]);
  list.addItems(texts.mid(list.count()));
  const Font font(list.font());
  int widest = 0;
  for (const QString& text : texts) widest = std::max(widest, font.Width(text));
  list.SetWidestText(widest);
}

void ChooseSettingsRow(TXPListBox& list, int row) {
  const QSignalBlocker silent(list);
  list.clearSelection();
  if (QListWidgetItem* item = list.item(row)) item->setSelected(true);
}

}  // namespace vexa
