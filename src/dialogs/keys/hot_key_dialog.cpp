#include "dialogs/keys/hot_key_dialog.h"

#include "core/keys/hot_keys.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"
#include "ui/controls/edits/xp_memo.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/grid/string_grid.h"

namespace vexa {
namespace {

constexpr QSize kHotKeyDialogSize{466, 422};

enum GridColumn { kNameColumn, kKeyColumn, kColumnCount };
enum Tab { kKeysTab, kHelpTab };

constexpr int kNameWidth = 100;
constexpr int kKeyWidth = 280;
constexpr int kHotKeyRowHeight = 19;
constexpr int kLongestKeyText = 255;

constexpr char kHelp[] = R"(设置快捷键时，可以使用以下按键（请输入引号内的字符）:

"CTRL"  "ALT"  "SHIFT"  "ENTER"（回车）
"TAB"  "BACKSPACE"（退格）  "SPACE"（空格）
"INSERT"  "DELETE"  "HOME"  "END"  "PAGEUP"  "PAGEDOWN"
"UP"（上）  "LEFT"（左）  "DOWN"（下）  "RIGHT"（右）
"F1" 至 "F12"
"A" 至 "Z"
"0" 至 "9"
"`"  "-"  "="  "\"  "["  "]"  ";"  "'"  ","  "."  "/"  "*"  "+"

其中 CTRL、ALT、SHIFT、ENTER 必须与其它按键组合使用，按键之间用 "+" 连接。

举例：
CTRL+A：同时按下 CTRL 键和 A 键
81+ENTER：依次按下 8、1 和回车键
0：按下 0 键)";

bool AcceptsProposal(const QString& command, const QString& typed, const QString& proposal) {
  const QString question =
      Format("“%s”的快捷键“%s”格式不正确。点击“是”将其设置为“%s”，点击“否”手工修改。", command,
             typed, proposal);
  return Confirm(question, "错误");
}

}  // namespace

TSetHotkeyDlg::TSetHotkeyDlg(QWidget* owner)
    : Dialog(owner, "SetHotkeyDlg", u"设置快捷键"), grid_(Make<TXPStringGrid>("XPStringGrid1")) {
  auto* help = Make<TXPMemo>("XPMemo1");
  help->setReadOnly(true);
  help->setPlainText(kHelp);
  auto* tabs = Make<TXPTabControl>("XPTabControl1");
  tabs->SetTabs({"快捷键", "帮助"});
  SetContent(tabs, Column({Grow(grid_), Grow(help)}));
  help->hide();
  connect(tabs, &TXPTabControl::OnChange, this, [this, tabs, help] {
    grid_->setVisible(tabs->TabIndex() == kKeysTab);
    help->setVisible(tabs->TabIndex() == kHelpTab);
  });
  FillGrid();
  SetLayout(Column({Grow(tabs), OkCancelRow("XPButton1", "XPButton2")}), kHotKeyDialogSize);
  grid_->setFocus();
}

void TSetHotkeyDlg::FillGrid() {
  grid_->SetOptions({.col_sizing = true, .scroll_bars = Qt::Vertical});
  grid_->SetColCount(kColumnCount);
  grid_->SetRowCount(kCommandCount);
  grid_->SetFixedCols(kKeyColumn);
  grid_->SetFixedRows(0);
  grid_->SetDefaultRowHeight(kHotKeyRowHeight);
  grid_->SetColWidth(kNameColumn, kNameWidth);
  grid_->SetColWidth(kKeyColumn, kKeyWidth);
  grid_->SetEditable(true);
  for (int row = 0; const HotKeyEntry& entry : HotKeyTable()) {
    grid_->SetRowTexts(row++, {entry.name, FormatHotKeyText(entry.key)});
  }
  grid_->SetRow(0);
}

std::optional<HotKey> TSetHotkeyDlg::ReadRow(int row) {
  const QString typed = grid_->Cell(kKeyColumn, row).left(kLongestKeyText);
  HotKey key = ParseHotKeyText(typed);
  const QString canonical = FormatHotKeyText(key);
  if (canonical.compare(typed, Qt::CaseInsensitive) == 0) return key;

  grid_->SetRow(row);
  if (!AcceptsProposal(grid_->Cell(kNameColumn, row), typed, canonical)) return std::nullopt;
  grid_->SetCell(kKeyColumn, row, canonical);
  return key;
}

bool TSetHotkeyDlg::Commit() {
  std::vector<HotKeyEntry> other(HotKeyTable().begin(), HotKeyTable().end());
  for (int row = 0; HotKeyEntry & entry : other) {
    const std::optional<HotKey> key = ReadRow(row++);
    if (!key) return false;
    entry.key = *key;
  }
  std::ranges::swap_ranges(other, HotKeyTable());
  if (SaveHotKeys()) return true;
  std::ranges::swap_ranges(other, HotKeyTable());
  ShowError("保存快捷键失败。  ");
  return false;
}

}  // namespace vexa
