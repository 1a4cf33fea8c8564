#include "calc/options/options_data.h"

namespace vexa {

QString ExerciseStyleName(ExerciseStyle style) {
  switch (style) {
    case ExerciseStyle::kEuropean:
      return QStringLiteral("欧式");
    case ExerciseStyle::kAmerican:
      return QStringLiteral("美式");
    case ExerciseStyle::kBermudan:
      return QStringLiteral("百慕大式");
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
