// The ticket's volume, and what the entry says of the lots that can be opened and closed.
#include "orderentry/rules/order_road.h"
#include "platform/os/format.h"
#include "tradewindow/entry/entry_ticket.h"
#include "ui/controls/edits/number_text.h"

namespace vexa {

void EntryTicket::SetVolumeText(const QString& text) {
  volume_is_users_ = true;
  if (std::exchange(volume_text_, text) != text) Q_EMIT Changed();
}

int EntryTicket::VolumeToSend() const {
  if (!IsNumber(volume_text_, NumberKind::kCount)) return 0;
  return std::clamp(ParseOrderVolume(volume_text_), 1, kMostEntryVolume);
}

bool EntryTicket::RefusesVolume() const {
  const bool refuses = VolumeToSend() == 0;
  if (refuses) ShowOrderError(OrderError::kNoVolume);
  return refuses;
}

void EntryTicket::SetVolume(int volume) {
  volume_text_ = QString::number(std::clamp(volume, 1, kMostEntryVolume));
  Q_EMIT Changed();
}

void EntryTicket::OfferVolume(int volume) {
  volume_is_users_ = false;
  defaults_ = {};
  if (contract()) defaults_ = *contract();
  SetVolume(volume);
}

void EntryTicket::TakeNewDefaultVolume() {
  const bool is_due = contract() && defaults_ != *contract();
  if (is_due && !volume_is_users_ && !aim_.filled_in()) ApplyDefaultOrderVolume();
}

void EntryTicket::ApplyDefaultOrderVolume() {
  if (!contract()) return OfferVolume(1);
  if (IsClassic() || !IsClosing(OffsetOfMode())) {
    return OfferVolume(contract()->default_open_volume);
  }
  PositionKey held{code_, PositionDirection::kLong, hedge_};
  if (!session_.account()->book().FindPosition(held)) held.direction = PositionDirection::kShort;
  SetCloseVolume(held);
}

void EntryTicket::SetCloseVolume(const PositionKey& position) {
  OfferVolume(DefaultCloseVolume(*contract(), ClosableOfPosition(position)));
}

const InvestorPosition_Lite* EntryTicket::FindPosition(const PositionKey& position) const {
  const TradeAccount* account = session_.account();
  return account ? account->book().FindPosition(position) : nullptr;
}

int EntryTicket::ClosableOfPosition(const PositionKey& position) const {
  const InvestorPosition_Lite* held = FindPosition(position);
  return held ? held->ClosableVolume() : 0;
}

int EntryTicket::LotsToSend(const PositionKey& position, int volume) const {
  return std::min(volume, ClosableOfPosition(position));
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
  if (at_market_ || BarePrice(price_kind_, TradeDirection::kBuy) != 0) {
    // The answer may come after the ticket has gone, and amid a step of the session.
    return AskMaxOpenVolume(
        [ticket = QPointer(this), id = session_.id()](TradeResult result, const QString& answer) {
          PostTask(id, [=] {
            if (ticket) ticket->TellRefusal(result, answer);
          });
        });
  }
  if (!IsClassic()) return Say("请填入正确的价格。", true);
  ShowWarning("请填入正确的价格。  ", "提示");
  Q_EMIT PriceRefused();
}

void EntryTicket::AskMaxOpenVolume(MaxVolumeQuery::Refused refused) {
  if (CanAskMaxOpenVolume() &&
      max_volume_.QueryMaxVolume(code_, TradeDirection::kBuy, hedge_, std::move(refused))) {
    Say("正在查询可开数量...");
  }
}

void EntryTicket::TellRefusal(TradeResult result, QString answer) {
  if (result != TradeResult::kOk) {
    answer =
        Format(IsClassic() ? "查询可开数量失败(%i)。  " : "查询可开数量失败 (%i) ", CodeOf(result));
  } else if (answer.isEmpty()) {
    answer =
        IsClassic() ? "查询可开数量失败，系统内存不足。  " : "查询可开平数量失败，系统内存不足。";
  }
  IsClassic() ? ShowWarning(answer, "提示") : Say(answer, true);
}

// The panels ask too, and about what they hold.
void EntryTicket::OnMaxVolumeReply(const MaxVolumeReply& reply) {
  if (reply.offset != OffsetFlag::kOpen || reply.hedge != hedge_ ||
      !SameContract(reply.instrument_id, code_)) {
    return;
  }
  (reply.direction == TradeDirection::kBuy ? max_buy_ : max_sell_) = reply.volume;
  if (!IsClosing(OffsetOfMode())) message_ = {MaxOpenText()};
  Q_EMIT Changed();
}

QString EntryTicket::MaxOpenText() const {
  const QString buy = max_buy_ ? Format("可买开: %i", *max_buy_) : "可 开: ";
  return max_sell_ ? buy + Format(" 可卖开: %i", *max_sell_) : buy;
}

void EntryTicket::ForgetMaxOpenVolumes() { max_buy_ = max_sell_ = std::nullopt; }

void EntryTicket::OnFill() {
  ForgetMaxOpenVolumes();
  funds_text_.clear();
  Q_EMIT Changed();
}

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
