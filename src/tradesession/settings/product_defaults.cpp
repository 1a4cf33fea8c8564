/*
 * Reads and writes a product's default volumes, hedge flag and automatic stops in an account's
 * profile, and moves values from older keys to the product's own. Reading, writing and adopting
 * all walk the same two tables of sections, so a row added to kProductNumbers is covered by all
 * three. Writing first reads what is stored and touches only what differs.
 */
#include "tradesession/settings/product_defaults.h"

#include <algorithm>
#include <cmath>

#include "platform/os/format.h"

namespace vexa {
namespace {

struct ProductNumber {
  GbkView section;
  int ProductDefaults::* field;
};

constexpr ProductNumber kProductNumbers[] = {
    {"DefVol", &ProductDefaults::default_open_volume},
    {"DefCloseVol", &ProductDefaults::default_close_volume},
    {"DefaultHeage", &ProductDefaults::default_hedge},
};

// In the order of ProductDefaults::kLong and kShort, since the position here is the index into
// auto_stops.
constexpr GbkView kAutoStopSections[] = {"AutoBuyStop", "AutoSellStop"};

uint32_t ReadTicks(GbkView text) { return std::max(text.ToInt(), 0); }

double ReadPercent(GbkView text) {
  const double percent = text.ToDouble();
  // Infinite, undefined and negative numbers become 0, which means no stop.
  return std::isfinite(percent) && percent > 0 ? percent : 0;
}

AutoStop ParseAutoStop(GbkView text, bool is_option) {
  std::vector<GbkView> fields = text.Split(',');
  // Missing fields become empty and extra ones are cut, so the three indexes below exist for any
  // text.
  fields.resize(3);
  AutoStop stop;
  if (is_option) {
    stop.stop_loss_percent = ReadPercent(fields[0]);
    stop.take_profit_percent = ReadPercent(fields[1]);
  } else {
    stop.stop_loss_ticks = ReadTicks(fields[0]);
    stop.take_profit_ticks = ReadTicks(fields[1]);
  }
  // Without a stop-loss the trailing distance is dropped: for a future, "0,20,5" gives a
  // take-profit of 20 ticks and no trailing.
  if (stop.stop_loss_percent > 0 || stop.stop_loss_ticks > 0) {
    stop.trailing_ticks = ReadTicks(fields[2]);
  }
  return stop;
}

Gbk FormatAutoStop(const AutoStop& stop, bool is_option) {
  return is_option ? FormatGbk("%.2f,%.2f,%u", stop.stop_loss_percent, stop.take_profit_percent,
                               stop.trailing_ticks)
                   : FormatGbk("%u,%u,%u", stop.stop_loss_ticks, stop.take_profit_ticks,
                               stop.trailing_ticks);
}

}  // namespace

ProductDefaults ReadProductDefaults(const Profile& file, GbkView product, bool is_option) {
  ProductDefaults defaults;
  for (const auto& [section, field] : kProductNumbers) {
    // The built-in default is the fallback, so a missing DefVol reads as 1.
    defaults.*field = file.GetInt(section, product, defaults.*field);
  }
  for (size_t side = 0; side < defaults.auto_stops.size(); ++side) {
    defaults.auto_stops[side] =
        ParseAutoStop(file.GetString(kAutoStopSections[side], product), is_option);
  }
  return defaults;
}

void WriteProductDefaults(Profile& file, GbkView product, bool is_option,
                          const ProductDefaults& defaults) {
  const ProductDefaults stored = ReadProductDefaults(file, product, is_option);
  for (const auto& [section, field] : kProductNumbers) {
    // A value equal to the default is not written when its key is missing, since it already reads
    // that way.
    if (defaults.*field != stored.*field) {
      file.Set(section, product, FormatGbk("%i", defaults.*field));
    }
  }
  for (size_t side = 0; side < defaults.auto_stops.size(); ++side) {
    if (defaults.auto_stops[side] != stored.auto_stops[side]) {
      file.Set(kAutoStopSections[side], product,
               FormatAutoStop(defaults.auto_stops[side], is_option));
    }
  }
}

std::set<Gbk> AdoptOldKeys(Profile& file, const ProductsByOldKey& products) {
  std::set<Gbk> differing;
  const auto adopt = [&](GbkView section, const Gbk& usual) {
    // Values are gathered for each product before anything is set, so the section is not changed
    // while its entries are being read.
    std::map<Gbk, std::set<Gbk>> old_values;
    for (const auto& [key, value] : file.Entries(section)) {
      const auto product = products.find(Gbk(key));
      const bool is_old = product != products.end() && !value.empty();
      // A product's own value wins. The old keys stay in the file, but once the product has a
      // value they are passed over.
      if (is_old && file.GetString(section, product->second).empty()) {
        old_values[product->second].emplace(value);
      }
    }
    for (const auto& [product, values] : old_values) {
      // Old values "2" and "2" give "2". For DefVol, "2" and "3" give the usual "1", and the
      // product is reported.
      file.Set(section, product, values.size() == 1 ? *values.begin() : usual);
      if (values.size() > 1) differing.insert(product);
    }
  };
  for (const auto& [section, field] : kProductNumbers) {
    adopt(section, FormatGbk("%i", ProductDefaults().*field));
  }
  for (const GbkView section : kAutoStopSections) adopt(section, "0,0,0");
  return differing;
}

}  // namespace vexa
