#include "tradewindow/lists/rows/condition_rows.h"

#include "core/price_text.h"
#include "platform/os/format.h"
#include "tradewindow/lists/rows/cell_texts.h"

namespace vexa {
namespace {

using ListedCondition = const ListRecord<ConditionOrder>&;

// "[09:30:15]".
constexpr int kServerStampLength = 10;

struct StateWording {
  ConditionState state;
  const char* text;
  Color mark;
};

constexpr Color kFiredMark = Rgb(49, 106, 197);
constexpr StateWording kStateWordings[] = {
    {ConditionState::kArmed, "未触发", Rgb(46, 160, 67)},
    {ConditionState::kPaused, "暂停", Rgb(240, 160, 0)},
    {ConditionState::kFiredByHand, "手动触发", kFiredMark},
    {ConditionState::kFired, "已触发", kFiredMark},
    {ConditionState::kExpired, "过期", Color::kButtonShadow},
    {ConditionState::kCancelled, "已撤", Color::kButtonShadow},
};

const StateWording& WordingOf(ConditionState state) {
  const auto* wording = std::ranges::find(kStateWordings, state, &StateWording::state);
  return wording != std::end(kStateWordings) ? *wording : kStateWordings[0];
}

// In full where the contract no longer tells its decimals.
QString ConditionPrice(ListedCondition order, double price) {
  return order.contract ? Format("%.*f", order.contract->GetPriceDecimals(), price)
                        : TrimTrailingZeros(PriceText(price));
}

QString ClockText(CTime32 time) {
  const DateTimeFields fields = time.ToFields();
  return Format("%02u:%02u:%02u", fields.hour, fields.minute, fields.second);
}

QString DateAndClockText(CTime32 time) {
  const DateTimeFields fields = time.ToFields();
  return Format("%04u-%02u-%02u %s", fields.year, fields.month, fields.day, ClockText(time));
}

QString ConditionStateCell(ListedCondition order) {
  if (!order->IsOnServer()) return WordingOf(order->state).text;
  const QString message = order->server_message.ToQString();
  return message.startsWith(u'[') ? message.mid(kServerStampLength) : message;
}

QString TriggerCell(ListedCondition order) {
  const auto by_price = [&](const char* where, const char* sign) {
    const bool confirmed = !order->IsOnServer() && order->confirmations > 1;
    return Format("(%s) %s %s%s%s %s", where, order->instrument_id,
                  PriceSourceName(order->price_source),
                  confirmed ? Format(" 连续%i笔 ", order->confirmations) : QString(), sign,
                  ConditionPrice(order, order->trigger_price));
  };
  switch (order->kind) {
    case ConditionKind::kRising:
      return by_price("本地", ">=");
    case ConditionKind::kFalling:
      return by_price("本地", "<=");
    case ConditionKind::kServerRising:
      return by_price("服务器", ">=");
    case ConditionKind::kServerFalling:
      return by_price("服务器", "<=");
    case ConditionKind::kAtOpening:
      return Format("(本地) %s 开盘时", order->instrument_id);
    case ConditionKind::kAtTime:
      return Format("(本地) %s 时间到达 %s", order->instrument_id, ClockText(order->TriggerTime()));
    default:
      return Format("(本地) %s 预设，手动发出", order->instrument_id);
  }
}

QString ConditionPriceCell(ListedCondition order) {
  PriceKind kind = PriceKindOfCode(CodeOf(order->price_mode));
  if (kind > PriceKind::kLastExchangeType) kind = PriceKind::kOpposite;
  if (kind == PriceKind::kTyped) return ConditionPrice(order, order->order_price);
  if (kind > PriceKind::kLast || order->price_adjustment == 0) return GetPriceTypeName(kind);
  return Format("%s %s调整%i个价位", GetPriceTypeName(kind),
                order->direction == TradeDirection::kBuy ? "向上" : "向下",
                order->price_adjustment);
}

QString ConditionVolumeCell(ListedCondition order) {
  const char* offset = order->offset == OffsetFlag::kOpen    ? "开"
                       : order->offset == OffsetFlag::kClose ? "平"
                                                             : "平今";
  return Format("%s%s %i手", PositionSideName(SideOpenedBy(order->direction)), offset,
                order->volume);
}

QString ConditionStopsCell(ListedCondition order) {
  if (!IsPriceSet(order->stop_loss) && !IsPriceSet(order->take_profit)) return {};
  return Format("%s / %s / %s", ConditionPrice(order, order->stop_loss),
                ConditionPrice(order, order->trailing_distance),
                ConditionPrice(order, order->take_profit));
}

QString TimeOutCell(ListedCondition order) {
  return order->time_out > 0 ? Format("%i秒", order->time_out) : QString();
}

QString ReorderCell(ListedCondition order) {
  if (order->time_out <= 0) return {};
  return order->reorder != 0 ? "√" : "×";
}

QString FiredAtCell(ListedCondition order) {
  if (order->state != ConditionState::kFired && order->state != ConditionState::kFiredByHand) {
    return {};
  }
  return (order->IsOnServer() ? ClockText : DateAndClockText)(order->fired_at);
}

QString ConditionNumberCell(ListedCondition order) {
  return order->IsOnServer() ? order->server_order_id.ToQString() : QString::number(order->number);
}

constexpr RecordColumn<ConditionOrder> kConditionColumns[] = {
    {{"状态", 60}, ConditionStateCell},
    {{"条件", 206}, TriggerCell},
    {{"下单价格", 156}, ConditionPriceCell},
    {{"下单数量", 100}, ConditionVolumeCell},
    {{"止损 / 浮动 / 止盈", 162}, ConditionStopsCell},
    {{"自动撤单", 60}, TimeOutCell},
    {{"重新下单", 60}, ReorderCell},
    {{"有效期", 60},
     [](ListedCondition order) { return QString(order->valid_until == 0 ? "永久" : "当日"); }},
    {{"创建时间", 124}, [](ListedCondition order) { return DateAndClockText(order->created); }},
    {{"触发时间", 124}, FiredAtCell},
    {{"编号", 82}, ConditionNumberCell},
};

}  // namespace

ListCatalog ConditionRows::Catalog() {
  return {std::begin(kConditionColumns), std::end(kConditionColumns)};
}

QString ConditionRows::TextOf(const ListRecord<ConditionOrder>& order, int id) {
  return TextOfColumn(kConditionColumns, id, order);
}

const ConditionOrder* ConditionRows::OrderAt(int row) const {
  return account() ? account()->conditions().Find(KeyAt(row)) : nullptr;
}

QString ConditionRows::CellText(int row, int id) const {
  const ConditionOrder* order = OrderAt(row);
  return order ? TextOf({*order, ContractOf(order->instrument_id)}, id) : QString();
}

std::optional<Color> ConditionRows::MarkOf(int row) const {
  const ConditionOrder* order = OrderAt(row);
  return order ? std::optional(WordingOf(order->state).mark) : std::nullopt;
}

void ConditionRows::Refill() {
  if (!account()) return Assign({});
  std::vector<ConditionKey> keys;
  for (const ConditionOrder& order : account()->conditions().all()) keys.push_back(order.key());
  Assign({keys.rbegin(), keys.rend()});
}

}  // namespace vexa
