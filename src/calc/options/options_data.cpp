#include "calc/options/options_data.h"

namespace vexa {

QStringView ExerciseStyleName(ExerciseStyle style) {
  switch (style) {
    case ExerciseStyle::kEuropean:
      return u"欧式";
    case ExerciseStyle::kAmerican:
      return u"美式";
    case ExerciseStyle::kBermudan:
      return u"百慕大式";
  }
  return {};
}

void OptionsData::SetExpiry(PackedDateTime date) {
  switch (exercise_style) {
    case ExerciseStyle::kEuropean:
      exercise_start_date = date;
      break;
    case ExerciseStyle::kAmerican:
      exercise_start_date = {};
      break;
    case ExerciseStyle::kBermudan:
      break;
    default:
      return;
  }
  expiry_date = exercise_end_date = date;
}

}  // namespace vexa
