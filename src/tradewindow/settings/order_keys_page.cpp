/*
 * Shows a small field for each order key and reduces what is typed there to one upper-case letter
 * or digit. A key's id is its index in kOrderKeyFields and in fields_ and its number in
 * OptionShortcuts, so the groups must use up the ids in that order. Typing is checked at once,
 * against the character itself and against the other keys of its family, so StoreInto can write
 * the texts back without checking again.
 */
#include "tradewindow/settings/order_keys_page.h"

#include "platform/os/prompt.h"

namespace vexa {
namespace {

// Keys of different families are never pressed in the same place, so they may be equal.
enum class KeyFamily { kDirection, kOffset, kQuick };

struct OrderKeyGroup {
  const char16_t* title;
  uint8_t count;
  // Nothing where the stored one stays.
  std::optional<int> parameter;
};

struct OrderKeyField {
  const char* name;
  const char16_t* caption;
  KeyFamily family = KeyFamily::kQuick;
  // What is said when another field takes its key.
  const char* conflict = "指定的快捷键与其它快捷键冲突，请重新指定。  ";
};

// The counts must add up to kKeyCount, 5 + 4 + 3 + 3 = 15. They split the ids into 0 to 4, 5 to 8,
// 9 to 11 and 12 to 14.
constexpr OrderKeyGroup kOrderKeyGroups[] = {{u" 买卖、开平快捷键 ", 5, 0},
                                             {u" 快速超价快捷键 ", 4, std::nullopt},
                                             {u" 快速撤单快捷键 ", 3, 1},
                                             {u" 快速平仓快捷键 ", 3, 0}};

// By id.
constexpr OrderKeyField kOrderKeyFields[OrderKeysPage::kKeyCount] = {
    {"XPEditF24", u"买入:", KeyFamily::kDirection, "买入、卖出快捷键冲突。  "},
    {"XPEditF25", u"卖出:", KeyFamily::kDirection, "买入、卖出快捷键冲突。  "},
    {"XPEditF26", u"开仓:", KeyFamily::kOffset, "指定的快捷键与开仓快捷键有冲突。  "},
    {"XPEditF27", u"平仓:", KeyFamily::kOffset, "指定的快捷键与平仓快捷键有冲突。  "},
    {"XPEditF28", u"平今:", KeyFamily::kOffset, "指定的快捷键与平今快捷键有冲突。  "},
    {"XPEditF5", u"卖价买进:"},
    {"XPEditF8", u"买价买进:"},
    {"XPEditF9", u"买价卖出:"},
    {"XPEditF10", u"卖价卖出:"},
    {"XPEditF14", u"撤开仓单:"},
    {"XPEditF15", u"撤平仓单:"},
    {"XPEditF29", u"全部撤单:"},
    {"XPEditF20", u"平多仓:"},
    {"XPEditF21", u"平空仓:"},
    {"XPEditF22", u"全部平仓:"},
};

constexpr int kOrderKeyWidth = 28;

}  // namespace

OrderKeysPage::OrderKeysPage(const OptionShortcuts& keys) {
  Named("PanelF1", this);
  QBoxLayout* groups = Column({});
  uint8_t id = 0;
  for (const OrderKeyGroup& group : kOrderKeyGroups) {
    QBoxLayout* row = Row({});
    for (const uint8_t end = id + group.count; id < end; ++id) {
      TXPEdit* edit = fields_[id].edit = Sized(MakeEdit(kOrderKeyFields[id].name), kOrderKeyWidth);
      edit->setInputMethodHints(Qt::ImhLatinOnly);
      // A stored '\0' means no key and leaves the field empty.
      if (const char key = keys.GetOptionShortcut(id).value) Accept(id, QChar::fromLatin1(key));
      // Captures id by value, since the loop goes on counting. Qt does not emit textEdited for
      // setText, so Accept cannot lead back to TakeTyping.
      connect(edit, &QLineEdit::textEdited, this, [this, id] { TakeTyping(id); });
      row->addLayout(Row({kOrderKeyFields[id].caption, edit, Stretch()}));
    }
    groups->addWidget(Group(group.title, row));
  }
  SetContent(this, Column({groups, u"※ 这些快捷键只在使用快速下单、并启用“一键下单”时有效。"}));
}

void OrderKeysPage::StoreInto(OptionShortcuts& keys) const {
  uint8_t id = 0;
  for (const OrderKeyGroup& group : kOrderKeyGroups) {
    for (const uint8_t end = id + group.count; id < end; ++id) {
      const QString key = fields_[id].edit->text();
      // An emptied field is stored as '\0'. The second group names no parameter, so its keys keep
      // the one they have.
      keys.SetOptionShortcut(id, key.isEmpty() ? '\0' : key.front().toLatin1(),
                             group.parameter.value_or(keys.GetOptionShortcut(id).parameter));
    }
  }
}

void OrderKeysPage::Accept(uint8_t id, const QString& key) {
  fields_[id].accepted = key;
  fields_[id].edit->setText(key);
}

void OrderKeysPage::TakeTyping(uint8_t id) {
  const QString text = fields_[id].edit->text();
  const QString old = fields_[id].accepted;
  // Clearing a field removes its key, as StoreInto reads the text. The old key stays in accepted
  // and comes back if the next character is refused.
  if (text.isEmpty()) return;
  // Finds the new character whether it was typed before or after the old one: with A in the field,
  // both AB and BA give B.
  const QChar typed = text.size() > 1 && text.left(1) == old ? text[1] : text[0];
  // Qt also counts Chinese characters as letters. The bound at z leaves the ASCII ones, which
  // toLatin1 can store without loss.
  if (typed > u'z' || !typed.isLetterOrNumber()) {
    Accept(id, old);
    return ShowInformation("快捷键只能为字母或数字。  ");
  }
  const std::optional<QString> conflict = FindConflict(id, typed.toUpper());
  // On a conflict the field is emptied and does not get its old key back.
  Accept(id, conflict ? QString() : typed.toUpper());
  if (conflict) ShowInformation(*conflict);
}

// The ten quick keys must differ from each other, while 买入 and 开仓 may share a key. The message
// belongs to the field that already has the key, not to the one being typed in.
std::optional<QString> OrderKeysPage::FindConflict(uint8_t id, const QString& key) const {
  for (uint8_t other = 0; other < kKeyCount; ++other) {
    const bool is_kin = other != id && kOrderKeyFields[other].family == kOrderKeyFields[id].family;
    if (is_kin && fields_[other].edit->text() == key) return kOrderKeyFields[other].conflict;
  }
  return std::nullopt;
}

}  // namespace vexa
