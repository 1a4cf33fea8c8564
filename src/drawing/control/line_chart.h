// What drawn lines need of the chart that they lie on.
#pragma once

#include "drawing/model/line_context.h"
#include "drawing/store/line_record.h"

class QWidget;

namespace vexa {

class LineChart {
 public:
  virtual ~LineChart() = default;

  // All points are this widget's. It is updated when the lines change, and owns their dialogs.
  virtual QWidget& LineSurface() const = 0;
  // Whose bars the chart holds at this moment.
  virtual LineOwner ShownLineOwner() const = 0;
  // False for a pane that the chart lacks, or that has nothing to draw on.
  virtual bool BuildLineContext(CLineContext& context, int pane) const = 0;
  // Whether the main pane shows the instrument's own bars, and nothing over them.
  virtual bool AllowsRegression() const = 0;

  // A line has been picked up.
  virtual void HideDataWindow() = 0;
  virtual void ShowToolTipAt(QPoint point, const QString& text) = 0;
};

}  // namespace vexa
