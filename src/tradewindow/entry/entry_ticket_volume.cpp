// The ticket's volume, and what the entry says of the lots that can be opened and closed.
#include "platform/os/format.h"
#include "tradewindow/entry/entry_ticket.h"

namespace vexa {

void EntryTicket::SetVolumeText(const QString& text) {
  if (std::exchange(volume_text_, text) != text) Q_EMIT Changed();
}

void EntryTicket::SetVolume(int volume) {
  volume_text_ = QString::number(std::clamp(volume, 1, kMostEntryVolume));
  Q_EMIT Changed();
}

void EntryTicket::ApplyDefaultOrderVolume() {
  const CContractInfo* typed = TypedContract();
  if (!typed) return SetVolume(1);
  if (IsClassic() || !IsClosing(OffsetOfMode())) return SetVolume(typed->default_open_volume);

  PositionKey held{typed->instrument_id, PositionDirection::kLong, hedge_};
  if (!session_.account()->book().FindPosition(held)) held.direction = PositionDirection::kShort;
  SetCloseVolume(held);
}

void EntryTicket::SetCloseVolume(const PositionKey& position) {
  SetVolume(
      DefaultCloseVolume(*TypedContract(), ClosableOfPosition(position), CloseVolumeRule::kCap));
}

int EntryTicket::ClosableOfPosition(const PositionKey& position) const {
  return session_.account()->book().ClosableVolume(
      position.instrument_id, ClosingDirection(position.direction), position.hedge);
}

void EntryTicket::ShowClosableVolumes() {
  if (IsClassic() || mode_ == EntryMode::kOpen) return;
  if (!contract()) return WarnOfExpressOrders();
  const auto closable = [this](PositionDirection side) {
    return IsClosing(OffsetOfMode()) ? ClosableOfPosition({code_, side, hedge_}) : 0;
  };
  Say(Format("可买平: %i  可卖平: %i", closable(PositionDirection::kShort),
             closable(PositionDirection::kLong)));
}

bool EntryTicket::CanAskMaxOpenVolume() const {
  return session_.AccountForOrders() && contract() && (IsClassic() || !IsClosing(OffsetOfMode()));
}

void EntryTicket::QueryMaxOpenVolume() {
  if (!CanAskMaxOpenVolume()) return;
  if (at_market_ || BarePrice(price_kind_, TradeDirection::kBuy) != 0) return AskMaxOpenVolume();
  if (!IsClassic()) return Say("请填入正确的价格。", true);
  ShowWarning("请填入正确的价格。  ", "提示");
  Q_EMIT PriceRefused();
}

void EntryTicket::AskMaxOpenVolume() {
  if (!CanAskMaxOpenVolume()) return;
  const TradeResult result = session_.gateway().TradeQueryMaxOrderVolume(
      {contract()->exchange_id, code_, TradeDirection::kBuy, OffsetFlag::kOpen, hedge_});
  if (result == TradeResult::kOk) return Say("正在查询可开数量...");
  if (!IsClassic()) return Say(Format("查询可开数量失败 (%i) ", CodeOf(result)), true);
  ShowWarning(Format("查询可开数量失败(%i)。  ", CodeOf(result)), "提示");
  Q_EMIT QueryRefused();
}

void EntryTicket::OnMaxVolumeReply(const TradeReply& reply) {
  if (reply.failed) {
    const QString why = reply.text.ToQString();
    if (!IsClassic()) return Say(why.isEmpty() ? "查询可开平数量失败，系统内存不足。" : why, true);
    ShowWarning(why.isEmpty() ? "查询可开数量失败，系统内存不足。  " : why, "提示");
    return Q_EMIT QueryRefused();
  }

  // The panels ask too, and about what they hold.
  const auto* answer = reply.As<MaxVolumeReply>();
  if (!answer || answer->offset != OffsetFlag::kOpen || answer->hedge != hedge_ ||
      !SameContract(answer->instrument_id, code_)) {
    return;
  }
  (answer->direction == TradeDirection::kBuy ? max_buy_ : max_sell_) = answer->volume;
  if (!IsClosing(OffsetOfMode())) message_ = {MaxOpenText()};
  Q_EMIT Changed();
}

QString EntryTicket::MaxOpenText() const {
  const QString buy = max_buy_ ? Format("可买开: %i", *max_buy_) : "可 开: ";
  return max_sell_ ? buy + Format(" 可卖开: %i", *max_sell_) : buy;
}

void EntryTicket::ForgetMaxOpenVolumes() { max_buy_ = max_sell_ = std::nullopt; }

void EntryTicket::ShowFunds() {
  funds_text_ = Format("%.2f", session_.account()->book().funds().available);
  Q_EMIT Changed();
}

void EntryTicket::Say(const QString& text, bool is_warning) {
  message_ = {text, is_warning};
  Q_EMIT Changed();
}

void EntryTicket::WarnOfExpressOrders() {
  if (session_.settings().express_order) Say("警告: 按下买入或卖出将直接下单", true);
}

}  // namespace vexa
