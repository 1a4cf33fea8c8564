// The menus of a K-line chart. Each is built as it opens, and returns when its choice has run.
#pragma once

#include <functional>

#include <QPoint>

#include "platform/os/gbk.h"

namespace vexa {

class ChartMenu;
class TMenuItem;
class TTechForm;

void AddKLineMenuItems(TTechForm& view, ChartMenu& menu);

void PopupPeriodMenu(TTechForm& view, QPoint global);
// For the selected indicator.
void PopupIndicatorMenu(TTechForm& view, QPoint global);
// The instruments that are usually laid over the chart's, or else those that are.
void PopupOverlayMenu(TTechForm& view, QPoint global);

enum class ZoneChoice { kNothing, kZoom, kStatistics };
ZoneChoice AskWhatToDoWithZone(TTechForm& view, QPoint global);

// Appends a submenu for each group of formulas.
void AddFormulaGroups(TMenuItem& menu, const std::function<void(GbkView name)>& choose);

}  // namespace vexa
