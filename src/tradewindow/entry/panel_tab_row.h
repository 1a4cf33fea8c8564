// Which order panels have a tab, and which of them is chosen.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "orderentry/order_panel.h"

namespace vexa {

// The kinds of panel that the account has docked, each once.
std::vector<PanelKind> DockedPanelKinds();

class PanelTabRow {
 public:
  // As the account left it, but for kinds that are not among the `docked`.
  static PanelTabRow Load(std::span<const PanelKind> docked);

  // The ladder's tab follows these.
  const std::vector<PanelKind>& kinds() const { return kinds_; }
  bool has_ladder() const { return has_ladder_; }
  bool Has(PanelKind kind) const;
  int chosen_index() const { return chosen_; }
  // Nothing only when no panel has a tab.
  std::optional<PanelKind> chosen() const;

  // Each change is stored at once. The last panel cannot leave, and a full row takes no more.
  void Choose(int index);
  void Toggle(PanelKind kind);
  void ToggleLadder();
  // A panel without a tab takes over the chosen one, until the next login.
  void Bring(PanelKind kind);

 private:
  int IndexOf(PanelKind kind) const;
  bool IsFull() const;

  std::vector<PanelKind> kinds_;
  bool has_ladder_ = false;
  int chosen_ = 0;
};

}  // namespace vexa
