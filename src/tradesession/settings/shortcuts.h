// An account's abbreviations for contracts, and its table of order keys.
#pragma once

#include <vector>

#include "platform/os/files/path.h"
#include "platform/os/files/profile.h"

namespace vexa {

struct ShortContractName {
  FixedGbk<8> shortcut;
  FixedGbk<32> code;
};

// In the account's Consign.ini.
std::vector<ShortContractName> LoadContractShortcuts(const Profile& file);
void SaveContractShortcuts(Profile& file, const std::vector<ShortContractName>& shortcuts);

// Also the record of OptionShortcut.dat.
struct OptionShortcut {
  bool operator==(const OptionShortcut&) const = default;

  uint8_t key = 0;
  char value = 0;
  uint16_t padding = 0;
  int32_t parameter = 0;
};
static_assert(sizeof(OptionShortcut) == 8);

class OptionShortcuts {
 public:
  // Without a file, the defaults are taken and saved.
  void LoadOptionShortcuts(const Path& account_folder);
  [[nodiscard]] bool SaveOptionShortcuts() const;

  // Value and parameter are 0 for an unknown key.
  OptionShortcut GetOptionShortcut(uint8_t key) const;
  // In memory, so that several changes are saved at once.
  void SetOptionShortcut(uint8_t key, char value, int32_t parameter);

  const std::vector<OptionShortcut>& records() const { return records_; }

 private:
  Path file_;
  std::vector<OptionShortcut> records_;
};

}  // namespace vexa
