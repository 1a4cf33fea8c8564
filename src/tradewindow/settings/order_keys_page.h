// The fields of an account's fifteen order keys. No tab leads to it, but OK stores them.
#pragma once

#include <array>

#include "tradesession/settings/shortcuts.h"
#include "ui/layout/dialog.h"

namespace vexa {

class OrderKeysPage : public QWidget {
 public:
  static constexpr uint8_t kKeyCount = 15;

  explicit OrderKeysPage(const OptionShortcuts& keys);

  // In memory.
  void StoreInto(OptionShortcuts& keys) const;

 private:
  struct KeyField {
    TXPEdit* edit = nullptr;
    QString accepted;
  };

  void Accept(uint8_t id, const QString& key);
  void TakeTyping(uint8_t id);
  std::optional<QString> FindConflict(uint8_t id, const QString& key) const;

  std::array<KeyField, kKeyCount> fields_;
};

}  // namespace vexa
