// The manager of all stored lines, and the levels of the golden-section and percentage lines.
#pragma once

#include "drawing/model/line_defaults.h"
#include "ui/layout/dialog.h"

namespace vexa {

class TLineSettings : public Dialog {
  Q_OBJECT

 public:
  explicit TLineSettings(QWidget* owner);

 Q_SIGNALS:
  // With `reload` the stored lines have changed, and otherwise only the levels.
  void OnLinesChanged(bool reload);

 private:
  struct RatioGroup {
    void Fill() const;
    // The ticked slots, as they were typed.
    Gbk Text() const;

    DrawingKind kind;
    const TextSetting& setting;
    std::array<TXPCheckBox*, kMaxLineLevels> ticks = {};
    std::array<TXPEdit*, kMaxLineLevels> edits = {};
  };

  static QWidget* LayOutRatios(RatioGroup& group, const QString& name, QStringView title);
  bool Commit() override;
  void RestoreRatios();
  bool SaveRatios(const std::function<Gbk(const RatioGroup&)>& text_of);

  std::array<RatioGroup, 2> groups_ = {
      {{DrawingKind::kGoldenSection, kGoldRatios}, {DrawingKind::kPercentLevels, kPercentRatios}}};
};

}  // namespace vexa
