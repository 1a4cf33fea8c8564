// A section per formula holds what differs from the table:
//
//   [MACD]
//   Defaults=10,20,7   the parameters in every period that has none of its own
//   Period8=6,13,5     those of one ChartCycle
//   Color1=65535       the second line's, as 0x00BBGGRR
#include "formula/formula_settings.h"

#include <charconv>
#include <numeric>

#include "core/process_values.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr GbkView kDefaultsKey = "Defaults";

// By the formula's number.
std::map<int, FormulaSettings> loaded_settings;

Path SettingsFile() { return UserFolder() + "Formula.ini"; }
Gbk PeriodKey(size_t period) { return FormatGbk("Period%d", period); }
Gbk ColorKey(size_t line) { return FormatGbk("Color%d", line); }

// Gives a number only when the whole trimmed text is one and lies within both bounds, which count
// as inside. An empty text, "12x", "+5" and a number too large for an int give nothing.
std::optional<int> ParseWithin(GbkView text, int min, int max) {
  const std::string_view digits = text.Trimmed().bytes();
  int value = 0;
  const auto [end, error] = std::from_chars(digits.begin(), digits.end(), value);
  if (error != std::errc() || end != digits.end() || value < min || value > max) return {};
  return value;
}

// The items replace `values` place by place, and one that can't be used leaves what was passed in.
// Over 10,20,7, the list "6,x,5" gives 6,20,5. Items beyond `count` are ignored.
ParameterValues ParseParameters(GbkView list, size_t count, ParameterValues values) {
  const std::vector<GbkView> items = list.Split(',');
  for (size_t i = 0; i < std::min(count, items.size()); ++i) {
    values[i] = ParseWithin(items[i], kMinParameterValue, kMaxParameterValue).value_or(values[i]);
  }
  return values;
}

FormulaSettings ReadSettings(const Profile& file, const Formula& formula) {
  FormulaSettings settings = FormulaSettings::InitialFor(formula);
  const size_t count = formula.parameters.size();
  // Read before the periods, since a bad or absent item in a period's list falls back to these
  // defaults.
  settings.defaults =
      ParseParameters(file.GetString(formula.name, kDefaultsKey), count, settings.defaults);
  for (size_t period = 0; period < kChartCycleCount; ++period) {
    // The key's presence alone gives the period an entry of its own, even when its list repeats
    // the defaults. Without the key the period has no entry and follows the defaults.
    if (const auto list = file.Find(formula.name, PeriodKey(period))) {
      settings.by_period[static_cast<ChartCycle>(period)] =
          ParseParameters(*list, count, settings.defaults);
    }
  }
  for (size_t line = 0; line < formula.lines.size(); ++line) {
    const auto color =
        ParseWithin(file.GetString(formula.name, ColorKey(line)), 0, ToInt(Color::kWhite));
    // A colour stored for a line that isn't drawn as a curve is dropped here, so the next save
    // removes its key.
    if (color && formula.lines[line].kind == DrawKind::kCurve) {
      settings.colors[line] = ToColor(*color);
    }
  }
  return settings;
}

void WriteSettings(Profile& file, const Formula& formula, const FormulaSettings& settings) {
  // An empty value takes the key out, so that a setting that has been undone doesn't come back
  // from the file at the next load.
  const auto put = [&](GbkView key, const Gbk& value) {
    value.empty() ? file.RemoveKey(formula.name, key) : file.Set(formula.name, key, value);
  };
  const auto list_of = [&](const ParameterValues& values) {
    Gbk list;
    for (size_t i = 0; i < formula.parameters.size(); ++i) {
      list += FormatGbk(i == 0 ? "%d" : ",%d", values[i]);
    }
    return list;
  };
  // Defaults equal to the table's are not written, so such a formula takes them from the table
  // when it is loaded again.
  const bool own_defaults = settings.defaults != FormulaSettings::InitialFor(formula).defaults;
  put(kDefaultsKey, own_defaults ? list_of(settings.defaults) : Gbk());
  for (size_t period = 0; period < kChartCycleCount; ++period) {
    const auto own = settings.by_period.find(static_cast<ChartCycle>(period));
    put(PeriodKey(period), own == settings.by_period.end() ? Gbk() : list_of(own->second));
  }
  for (size_t line = 0; line < settings.colors.size(); ++line) {
    const std::optional<Color> color = settings.colors[line];
    put(ColorKey(line), color ? FormatGbk("%d", ToInt(*color)) : Gbk());
  }
}

}  // namespace

FormulaSettings FormulaSettings::InitialFor(const Formula& formula) {
  FormulaSettings settings;
  // Fills as many places as the formula has parameters; the rest stay zero.
  // ParameterFields::Values keeps to the same rule, without which comparing whole arrays would
  // report changes that nobody made.
  std::ranges::transform(formula.parameters, settings.defaults.begin(), &FormulaParameter::value);
  settings.colors.resize(formula.lines.size());
  return settings;
}

const ParameterValues& FormulaSettings::ParametersIn(ChartCycle period) const {
  const auto own = by_period.find(period);
  return own == by_period.end() ? defaults : own->second;
}

// The old entry goes first, and a new one is made only for values that differ from the defaults.
// With defaults 10,20,7 and an own 6,13,5, setting 10,20,7 leaves no entry.
void FormulaSettings::SetParameters(ChartCycle period, const ParameterValues& values) {
  if (values == ParametersIn(period)) return;
  by_period.erase(period);
  if (values != defaults) by_period[period] = values;
}

// The file is read on the first request for a formula, and later ones are answered from the map.
// Loading another formula doesn't move this entry, but a save overwrites it in place and
// ForgetFormulaSettings destroys it.
const FormulaSettings& SettingsOf(const Formula& formula) {
  const auto [entry, is_new] = loaded_settings.try_emplace(formula.number);
  if (is_new) entry->second = ReadSettings(*LoadProfile(SettingsFile()), formula);
  return entry->second;
}

// An average may be taken of another one, so that they add up.
int HistoryOf(const Formula& formula, ChartCycle period) {
  const ParameterValues& lengths = SettingsOf(formula).ParametersIn(period);
  // With a reach of 7, lengths of 10, 20 and 7 need 7 * 37 = 259 earlier bars. Unused places are
  // zero and add nothing.
  return formula.reach * std::accumulate(lengths.begin(), lengths.end(), 0);
}

bool SaveFormulaSettings(const Formula& formula, const FormulaSettings& settings) {
  const auto write = [&](Profile& file) { WriteSettings(file, formula, settings); };
  // The file comes first: if it can't be written, the settings in memory stay as they were and
  // still agree with it.
  if (!EditProfile(SettingsFile(), write)) return false;
  loaded_settings[formula.number] = settings;
  return true;
}

void ForgetFormulaSettings() { loaded_settings.clear(); }

}  // namespace vexa
