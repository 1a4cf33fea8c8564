// What an account has chosen for all the contracts of a product. In its Consign.ini each setting
// is a section, and the product is the key.
#pragma once

#include <array>
#include <map>
#include <set>

#include "platform/os/files/profile.h"

namespace vexa {

// The stop that an opening fill arms by itself. A future uses the ticks and an option the
// percentages; both trail by ticks, and only with a stop-loss.
struct AutoStop {
  bool operator==(const AutoStop&) const = default;

  uint32_t stop_loss_ticks = 0;
  uint32_t take_profit_ticks = 0;
  uint32_t trailing_ticks = 0;
  double stop_loss_percent = 0;
  double take_profit_percent = 0;
};

struct ProductDefaults {
  // Indexes of auto_stops.
  static constexpr size_t kLong = 0;
  static constexpr size_t kShort = 1;

  bool operator==(const ProductDefaults&) const = default;

  int default_open_volume = 1;
  // 0 stands for all that can be closed.
  int default_close_volume = 0;
  // 0 投机, 1 保值, 2 套利.
  int default_hedge = 0;
  std::array<AutoStop, 2> auto_stops{};
};

ProductDefaults ReadProductDefaults(const Profile& file, GbkView product, bool is_option);
// Writes those keys that do not already read as `defaults` has them.
void WriteProductDefaults(Profile& file, GbkView product, bool is_option,
                          const ProductDefaults& defaults);

// Where the settings of an option's contracts were kept before they were the product's.
using ProductsByOldKey = std::map<Gbk, Gbk>;
// A product without a value of its own takes the one that its old keys agree on, and where they
// differ the usual one. Gives the products that have lost one that way.
std::set<Gbk> AdoptOldKeys(Profile& file, const ProductsByOldKey& products);

}  // namespace vexa
