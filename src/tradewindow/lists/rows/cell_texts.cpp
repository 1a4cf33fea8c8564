#include "tradewindow/lists/rows/cell_texts.h"

#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr Color kSellCellColor = Rgb(0, 127, 0);

struct OffsetWording {
  OffsetFlag offset;
  QStringView text;
  Color color;
};

constexpr OffsetWording kOffsetWordings[] = {
    {OffsetFlag::kOpen, u"开　", Color::kBlack},
    {OffsetFlag::kClose, u"　平", Rgb(210, 0, 210)},
    {OffsetFlag::kCloseToday, u"平今", Color::kBlue},
};

}  // namespace

QString DirectionCell(TradeDirection direction) {
  if (direction == TradeDirection::kBuy) return QStringLiteral("买　");
  return direction == TradeDirection::kSell ? QStringLiteral("　卖") : QString();
}

QString DirectionCell(PositionDirection side) {
  if (side == PositionDirection::kLong) return DirectionCell(TradeDirection::kBuy);
  return side == PositionDirection::kShort ? DirectionCell(TradeDirection::kSell) : QString();
}

QString OffsetCell(OffsetFlag offset) {
  const auto* wording = std::ranges::find(kOffsetWordings, offset, &OffsetWording::offset);
  return wording != std::end(kOffsetWordings) ? wording->text.toString() : QString();
}

QString PriceCell(double price, const CContractInfo* contract) {
  const int decimals = std::max(4, contract ? contract->GetPriceDecimals() : 0);
  return TrimTrailingZeros(Format("%.*f", decimals, price));
}

QString OrderPriceCell(const CVexaOrderField& order, const CContractInfo* contract) {
  return order.price_type == OrderPriceType::kAnyPrice ? "市价"
                                                       : PriceCell(order.limit_price, contract);
}

QString OptionalPriceCell(double price, const CContractInfo* contract) {
  return price == 0 ? QString() : PriceCell(price, contract);
}

QString ContractNameCell(const CContractInfo* contract) {
  return contract ? contract->name.ToQString() : QString();
}

Color DirectionTint(QStringView text) {
  return text.startsWith(u'买') ? Color::kRed : kSellCellColor;
}

Color OffsetTint(QStringView text) {
  const auto* wording = std::ranges::find(kOffsetWordings, text, &OffsetWording::text);
  return wording != std::end(kOffsetWordings) ? wording->color : Color::kRed;
}

Color ProfitTint(QStringView text) { return text.startsWith(u'-') ? kSellCellColor : Color::kRed; }

}  // namespace vexa
