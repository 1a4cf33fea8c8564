// Small sums that indicators, drawn lines and charts share.
#pragma once

#include <span>

#include <QPoint>

#include "core/time/packed_time.h"
#include "marketdata/history/periods.h"

namespace vexa {

// The decimals that a value needs, up to 5. Trailing zeros of a whole number count down from 0.
int CountDecimals(double value);

// The index of exactly that time, or -1. The times ascend.
int FindTimeInArray(std::span<const PackedDateTime> times, PackedDateTime time);

// The period under which a formula's parameters are kept; kTick for a series without bars.
ChartCycle ToCalcPeriodCode(AgentPeriod period);

// Less than 3 pixels away.
bool PointNearSegment(QPointF point, QPointF a, QPointF b);

}  // namespace vexa
