#include "tradewindow/entry/panel_tab_row.h"

#include "core/settings/int_setting.h"

namespace vexa {
namespace {

// Without the one that opens the menu.
constexpr int kMostPanelTabs = 4;
constexpr int kTabsAtLogin = 3;

constexpr char kFavoritePanelsKey[] = "FavoriteOrderPanels";
constexpr IntSetting kChosenPanelTab{ConfigFile::kConsign, "UI", "DefaultOrderPanel", 0};
constexpr IntSetting kLadderTab{ConfigFile::kConsign, "UI", "ShowMouseOrderPanel", 1};

constexpr PanelKind kDockableKinds[] = {PanelKind::kClassic, PanelKind::kVexa, PanelKind::kLong,
                                        PanelKind::kTriple};

std::vector<int> ReadPanelNumbers(GbkView key, GbkView fallback) {
  return ConfigureMgr::GetInstance().GetIntList(ConfigFile::kConsign, "UI", key, fallback);
}

std::vector<PanelKind> KindsAmong(std::span<const PanelKind> known, std::span<const int> numbers) {
  std::vector<PanelKind> kinds;
  for (const int number : numbers) {
    const auto kind = static_cast<PanelKind>(number);
    if (std::ranges::count(known, kind) > 0 && std::ranges::count(kinds, kind) == 0) {
      kinds.push_back(kind);
    }
  }
  return kinds;
}

}  // namespace

std::vector<PanelKind> DockedPanelKinds() {
  return KindsAmong(kDockableKinds, ReadPanelNumbers("AllOrderPanels", "1,5,0,2"));
}

PanelTabRow PanelTabRow::Load(std::span<const PanelKind> docked) {
  std::vector<int> favorites = ReadPanelNumbers(kFavoritePanelsKey, "1,5,0");
  if (std::ssize(favorites) > kTabsAtLogin) favorites.resize(kTabsAtLogin);

  PanelTabRow row;
  row.kinds_ = KindsAmong(docked, favorites);
  row.has_ladder_ = kLadderTab.IsOn() && !row.kinds_.empty();
  const int stored = kChosenPanelTab.Get();
  row.chosen_ = stored > 0 && stored < std::ssize(row.kinds_) ? stored : 0;
  return row;
}

int PanelTabRow::IndexOf(PanelKind kind) const {
  return static_cast<int>(std::ranges::find(kinds_, kind) - kinds_.begin());
}

bool PanelTabRow::Has(PanelKind kind) const { return IndexOf(kind) < std::ssize(kinds_); }

bool PanelTabRow::IsFull() const { return std::ssize(kinds_) + has_ladder_ >= kMostPanelTabs; }

std::optional<PanelKind> PanelTabRow::chosen() const {
  return kinds_.empty() ? std::nullopt : std::optional(kinds_[chosen_]);
}

// No box for a failed save: it would stand between a trader and the panel that he wants.
void PanelTabRow::Choose(int index) {
  if (index < 0 || index >= std::ssize(kinds_)) return;
  chosen_ = index;
  std::ignore = kChosenPanelTab.Set(index);
}

void PanelTabRow::Toggle(PanelKind kind) {
  if (Has(kind) ? kinds_.size() == 1 : IsFull()) return;
  if (Has(kind)) {
    const PanelKind was_chosen = *chosen();
    std::erase(kinds_, kind);
    Choose(kind == was_chosen ? 0 : IndexOf(was_chosen));
  } else {
    kinds_.push_back(kind);
    Choose(IndexOf(kind));
  }
  std::vector<int> numbers;
  for (const PanelKind kept : kinds_) numbers.push_back(CodeOf(kept));
  ConfigureMgr::GetInstance().SetIntList(ConfigFile::kConsign, "UI", kFavoritePanelsKey, numbers);
}

void PanelTabRow::ToggleLadder() {
  if (!has_ladder_ && IsFull()) return;
  has_ladder_ = !has_ladder_;
  std::ignore = kLadderTab.Set(has_ladder_);
}

void PanelTabRow::Bring(PanelKind kind) {
  if (kinds_.empty()) kinds_.push_back(kind);
  if (!Has(kind)) kinds_[chosen_] = kind;
  Choose(IndexOf(kind));
}

}  // namespace vexa
