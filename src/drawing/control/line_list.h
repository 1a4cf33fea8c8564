// The finished lines of one chart, kept equal to the file and to every other chart's list of the
// same instrument and period.
#pragma once

#include <QObject>

#include "drawing/store/line_file.h"

namespace vexa {

class LineList : public QObject {
  Q_OBJECT

 public:
  LineList();
  ~LineList() override;

  const LineOwner& owner() const { return owner_; }
  const std::vector<TLine>& lines() const { return lines_; }

  void Load(const LineOwner& owner);
  // `owner` may be one that the chart has left meanwhile. A failure opens a message box, so call
  // this last; the change then stays on screen, and is saved with the next.
  void Change(const LineOwner& owner, const LineEdit& edit);

 Q_SIGNALS:
  // Somebody else has changed the stored lines.
  void Outdated();

 private:
  LineOwner owner_;
  std::vector<TLine> lines_;
  // False when the file could not be read, so that the list must not take the stored one's place.
  bool complete_ = false;
};

}  // namespace vexa
