/*
 * Keeps the stops of each position in step with its volume and with its file in the folder
 * "stoporder". At login `LoadStopOrders` reads the files, cuts the stops to the lots that can
 * still be the old ones, and tells the user what was lost; later changes mostly end in
 * `SaveStopOrders`, which writes, logs and notifies. Until `state_` exists, writes and deletions
 * are merely noted in `unsaved_` and `orphans_`. One StopEdit at a time may be registered in
 * `edit_`, and store and edit point at each other until `End` clears both.
 */
#include "tradesession/stops/stop_store.h"

#include <set>

#include "core/price_text.h"
#include "core/saving.h"
#include "platform/os/clock.h"
#include "platform/os/files/folder.h"
#include "platform/os/files/late_flush.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/stops/stop_files.h"

namespace vexa {
namespace {

// A code of five characters, side, hedge flag and ".sto".
constexpr qsizetype kShortestOrphanName = 11;
// In "abcde21.sto" the last six characters are the side '2', the hedge flag '1' and the extension;
// what comes before them is the code.
constexpr qsizetype kStopNameTail = 6;

// The quote that stands at a fill may be from before it. One that has the trade comes within this.
constexpr uint32_t kQuoteDelay = 1000;

Gbk OrphanMessage(const QString& name) {
  const QString tail = name.right(kStopNameTail);
  return FormatGbk("1|由于没有持仓，删除%s%s%s止损设置", name.chopped(kStopNameTail),
                   PositionSideName(PositionDirection{tail[0].toLatin1()}),
                   tail[1] == CodeOf(HedgeFlag::kSpeculation) ? "投机" : "保值");
}

// As far as the name of its file tells.
InvestorPosition_Lite PositionOfFile(const QString& name, const StopOrderPointer& stops) {
  const QString tail = name.right(kStopNameTail);
  InvestorPosition_Lite position{{Gbk(name.chopped(kStopNameTail)).view(),
                                  PositionDirection{tail[0].toLatin1()},
                                  HedgeFlag{tail[1].toLatin1()}}};
  // The real volume is unknown, so the stops' own total is taken; with it `DescribeStops` trims
  // nothing away.
  position.volume = stops.TotalVolume();
  return position;
}

QString StopText(const char* name, double price) {
  return IsPriceSet(price) ? Format("，%s %s", name, TrimTrailingZeros(PriceText(price)))
                           : QString();
}

// The lots of `before` that have none in `after`.
StopOrderPointer CutFrom(StopOrderPointer before, const StopOrderPointer& after) {
  // Entries are matched by number, so both lists must share one numbering. Of 5 lots with 3 kept,
  // 2 remain; an entry kept whole falls to 0 lots and is left to `RemoveInvalid`.
  for (StopOrder& entry : before.entries) {
    if (const StopOrder* kept = after.Find(entry.number)) entry.volume -= kept->volume;
  }
  before.RemoveInvalid();
  return before;
}

int LotsOf(const PositionKey& key, const LotCounts& counts) {
  const auto found = counts.find(key);
  return found != counts.end() ? found->second : 0;
}

QStringList DescribeStops(const InvestorPosition_Lite& position, StopOrderPointer stops) {
  stops.Sort(position.direction);
  stops.TrimToVolume(position.volume);
  QStringList lines;
  for (const StopOrder& entry : stops.entries) {
    lines += HeldLotsText(position, entry.volume) + StopText("止损", entry.stop_price) +
             StopText("浮动", entry.float_step) + StopText("止盈", entry.take_profit_price);
  }
  return lines;
}

}  // namespace

// An edit may outlive the store. Ending it here clears its pointer, after which its `position`
// gives null and its `Save` gives false.
StopStore::~StopStore() {
  if (edit_) edit_->End();
}

int32_t StopStore::DefaultExpiryDay() const {
  const bool for_today = context_.settings.stop_expired_default == TradeSettings::kStopLastsTheDay;
  return for_today ? context_.trading_day : 0;
}

bool StopStore::HasAny() const {
  return std::ranges::any_of(book_.positions(), &InvestorPosition_Lite::CountStopOrders);
}

void StopStore::RemoveReviewed(const PositionKey& key, const StopOrder& entry) {
  InvestorPosition_Lite* position = book_.FindPosition(key);
  if (!position) return;
  // The whole entry is compared, so one that has changed or gone since it was shown is left alone.
  const auto found = std::ranges::find(position->stops.entries, entry);
  if (found == position->stops.entries.end()) return;
  position->stops.entries.erase(found);
  context_.log.WriteTradeLog(TradeLogCode::kStopEvent, "2|登录前");
  SaveStopOrders(*position);
}

void StopStore::RemoveAllReviewed() {
  context_.log.WriteTradeLog(TradeLogCode::kStopEvent, "2|登录前");
  for (size_t place = 0; place < book_.positions().size(); ++place) {
    InvestorPosition_Lite& position = book_.PositionAt(place);
    if (std::exchange(position.stops, {}).entries.empty()) continue;
    // `SaveStopOrders` is not used here, as it would log all positions again for each one; the log
    // follows once after the loop.
    SaveFileOf(position);
    context_.events.Tell(&TradeObserver::OnStopsChanged, position.key());
  }
  LogPositionStops(context_.log, book_.positions());
}

// The order matters. Files of namesakes must have their own names before the search for orphans,
// which would otherwise take them for files without a position. `ReadLeftWork` must fill
// `left_lots_` before `NameFiredLots` goes through it, and that in turn needs the stops already
// loaded to count the lots without one.
void StopStore::LoadStopOrders(const LotCounts& closed) {
  RenameFilesOfNamesakes();
  TellOfUnlisted(DeleteOrphanFiles(closed));
  const Path legacy_path = context_.folder / kLegacyFile;
  const auto legacy = PathExists(legacy_path) ? LoadProfile(legacy_path) : nullptr;
  LostStops lost;
  for (size_t place = 0; place < book_.positions().size(); ++place) {
    LoadStopsOf(book_.PositionAt(place), legacy.get(), lost);
  }
  LogPositionStops(context_.log, book_.positions());
  WarnIfUnwatched(book_.positions());
  ReadLeftWork();
  NameFiredLots();
  const auto tell = [this](const char* what, const QStringList& stops) {
    if (stops.isEmpty()) return;
    context_.events.Notify(what + stops.join("\r\n"), "警告", PromptIcon::kWarning);
  };
  tell("以下持仓的止损止盈仅当日有效，现已过期，不会再触发：\r\n\r\n", lost.expired);
  tell("以下持仓是在原持仓平仓之后新开的，原有的止损止盈已删除，不会再触发，请重新设置：\r\n\r\n",
       lost.outlived);
}

void StopStore::LoadStopsOf(InvestorPosition_Lite& position, const Profile* legacy,
                            LostStops& lost) {
  const std::optional<Bytes> found = ReadWholeFile(FileOf(position));
  // A power cut may have left it empty.
  if (found && !IsStopFile(*found)) SetDamagedFileAside(position);
  const Bytes stored = found.value_or(Bytes());
  // While the legacy file exists, its settings replace those of the position's own file.
  position.stops =
      legacy ? ReadLegacyStops(*legacy, position) : DecodeStopFile(stored, context_.trading_day);
  position.stops.NumberEntries();
  position.SortStopOrders();
  position.stops.TrimToVolume(position.volume);
  // Copied after numbering, for `CutFrom`, and after the first trim, so that lots beyond today's
  // volume are not reported as outlived.
  const StopOrderPointer wanted = position.stops;
  // Only lots held without a break since the file was written keep their stops. If 5 lots fell to
  // 2 and rose to 5 again, the fewest is 2: stops on 2 lots stay, and those on the other 3 are
  // reported as lost.
  position.stops.TrimToVolume(book_.FewestHeldSince(FillsSeenBefore(position), position));
  lost.outlived += DescribeStops(position, CutFrom(wanted, position.stops));
  lost.expired += DescribeStops(position, DecodeExpiredStops(stored, context_.trading_day));
  // A file that cannot be read just now is left for a later login.
  const bool nothing_to_store = stored.empty() && position.stops.entries.empty();
  // Encoded with the file's own count of fills, so new fills alone cause no rewrite. An older
  // version or another day's number does differ, and the file is written anew.
  const bool is_up_to_date = stored == EncodeStopFile(position.stops, context_.trading_day,
                                                      FillsKnownTo(stored, context_.trading_day));
  if (!nothing_to_store && !is_up_to_date) SaveFileOf(position);
}

void StopStore::FitToNewPositions(std::span<const InvestorPosition_Lite> before,
                                  const LotCounts& closed) {
  QStringList unlisted;
  for (const InvestorPosition_Lite& old : before) {
    // Stands in for a position that is no longer in the book: with volume 0, its stops are trimmed
    // away by the same code as for the others.
    InvestorPosition_Lite gone = old;
    gone.volume = 0;
    InvestorPosition_Lite* known = book_.FindPosition(old);
    InvestorPosition_Lite& position = known ? *known : gone;
    if (position.stops.TrimToVolume(position.volume)) SaveFileOf(position);
    if (position.volume == old.volume) continue;
    // Lots whose closing is known need no message. From 5 lots down to 2 with 3 closed, nothing is
    // said; with only 1 closed, two lots vanished unexplained and the lost stops are listed.
    if (old.volume - position.volume > LotsOf(old, closed)) {
      unlisted += DescribeStops(old, CutFrom(old.stops, position.stops));
    }
    SyncEditWithPosition(old, nullptr);
  }
  TellOfUnlisted(unlisted + DeleteOrphanFiles(closed));
  NameFiredLots();
  LogPositionStops(context_.log, book_.positions());
}

// As while it settles.
void StopStore::TellOfUnlisted(const QStringList& stops) const {
  if (stops.isEmpty()) return;
  context_.events.Notify(
      "柜台的持仓列表中已没有以下持仓，其止损止盈已删除，不会再触发：\r\n\r\n" + stops.join("\r\n"),
      "警告", PromptIcon::kWarning);
}

void StopStore::AddStopOrder(InvestorPosition_Lite& position, const StopOrder& setting) {
  StopOrderPointer joined = position.stops;
  // An opening fill is its own base, so no last price is needed.
  joined.AddEntry(setting, 0);
  // Called while `position` still has its old stops, so the callback can compare them with the new
  // list.
  on_change_(position, joined, false);
  position.stops = std::move(joined);
  position.SortStopOrders();
  position.stops.TrimToVolume(position.volume);
  untested_[position] = TickCount() + kQuoteDelay;
  SaveStopOrders(position);
}

std::set<PositionKey> StopStore::TakeUntested() {
  std::set<PositionKey> due;
  std::erase_if(untested_, [&](const auto& untested) {
    // The signed difference survives the wrap of the tick counter: with a due time of 200 just
    // after the wrap, a count of 0xFFFFFFF0 gives -216, not yet due, and 250 gives 50, due. This
    // holds while the two are less than 2^31 ticks apart.
    const bool is_due = static_cast<int32_t>(TickCount() - untested.second) >= 0;
    if (is_due) due.insert(untested.first);
    return is_due;
  });
  return due;
}

bool StopStore::GiveBack(InvestorPosition_Lite& position, const StopOrder& fired) {
  if (!position.stops.FillIn(fired, 0, position.volume)) return false;
  position.SortStopOrders();
  SaveStopOrders(position);
  if (IsBeingEdited(position)) {
    if (const auto tell = edit_->listener_.given_back) tell(fired);
  }
  return true;
}

void StopStore::TrimStopOrders(InvestorPosition_Lite& position) {
  if (position.stops.TrimToVolume(position.volume)) SaveStopOrders(position);
}

void StopStore::DropStopOrders(InvestorPosition_Lite& position) {
  if (!std::exchange(position.stops, {}).entries.empty()) SaveStopOrders(position);
}

void StopStore::SaveStopOrders(const InvestorPosition_Lite& position) {
  SaveFileOf(position);
  LogPositionStops(context_.log, book_.positions());
  WarnIfUnwatched({&position, 1});
  context_.events.Tell(&TradeObserver::OnStopsChanged, position.key());
}

bool StopStore::IsBeingEdited(const PositionKey& key) const { return edit_ && edit_->key_ == key; }

void StopStore::SyncEditWithPosition(const PositionKey& key, const StopOrder* added) {
  if (!IsBeingEdited(key)) return;
  if (const auto tell = edit_->listener_.position_changed) tell(added);
}

void StopStore::InterruptEdit() {
  if (!edit_) return;
  // Copied first, because `End` clears `edit_`. The call comes last, so the listener finds no edit
  // registered and may open another.
  const auto tell = edit_->listener_.interrupted;
  edit_->End();
  if (tell) tell();
}

void StopStore::SaveUnsaved() {
  // The set is emptied before the loop, since a write that fails puts its key back for the next
  // attempt. A position that has gone is written without stops, so its old ones cannot return from
  // the file.
  for (const PositionKey& key : std::exchange(unsaved_, {})) {
    const InvestorPosition_Lite* position = std::as_const(book_).FindPosition(key);
    WriteFile(position ? *position : InvestorPosition_Lite{key});
  }
}

Gbk StopStore::FileNameOf(const PositionKey& key) const {
  return StopFileName(contracts_.StoredCode(key.instrument_id), key);
}

Path StopStore::FileOf(const PositionKey& key) const {
  return context_.folder / "stoporder" / FileNameOf(key);
}

void StopStore::SaveFileOf(const InvestorPosition_Lite& position) {
  if (state_) return WriteFile(position);
  // Only the key is kept, so the stops written later are those the position has by then.
  unsaved_.insert(position);
}

void StopStore::WriteFile(const InvestorPosition_Lite& position) {
  // Keeps a copy of the key, as the flush may fail later, when the reference to the position no
  // longer holds.
  const auto fail = [this, key = position.key()] {
    unsaved_.insert(key);
    ReportFailedSave();
  };
  const Bytes content = EncodeStopFile(position.stops, context_.trading_day, book_.fills().size());
  // Orders and quotes wait meanwhile.
  const bool saved = SaveFileFlushLater(FileOf(position), content, context_.life.handle(), fail);
  if (!saved) fail();
  // A successful write ends the silence, so the next failure is reported again; repeated failures
  // in between give one message.
  failure_reported_ = !saved;
}

void StopStore::ReportFailedSave() {
  if (std::exchange(failure_reported_, true)) return;
  context_.log.WriteTradeLog(TradeLogCode::kMessage, "2|止损止盈设置未能保存");
  context_.events.Notify(
      "写文件失败，止损止盈的改动未能保存：退出程序前有效，重新启动后恢复为原设置。  ", "错误",
      PromptIcon::kError);
}

void StopStore::WarnIfUnwatched(std::span<const InvestorPosition_Lite> positions) const {
  QStringList codes;
  for (const InvestorPosition_Lite& position : positions) {
    const bool unwatched = !position.stops.entries.empty() && !position.stock.IsValid();
    if (unwatched) codes.append(position.instrument_id.ToQString());
  }
  if (codes.isEmpty()) return;
  context_.events.Notify(Format("没有以下合约的行情，其止损止盈不会触发：%s  ", codes.join(u'、')),
                         "警告", PromptIcon::kWarning);
}

void StopStore::SetDamagedFileAside(const InvestorPosition_Lite& position) const {
  context_.events.Notify(Format("%s的止损止盈设置可能已丢失，请检查。  ", position.instrument_id) +
                             RenameAside(FileOf(position)),
                         "警告", PromptIcon::kWarning);
}

// Until its namesake was listed, a contract's file had its plain name. Only the spelling tells
// whose it is, and the other one would find it, too.
void StopStore::RenameFilesOfNamesakes() const {
  const Path folder = context_.folder / "stoporder";
  std::set<QString> files;
  for (const FolderEntry& entry : ListFolder(folder)) files.insert(entry.name);
  for (const InvestorPosition_Lite& position : book_.positions()) {
    const QString plain = StopFileName(position.instrument_id, position).ToQString();
    const QString own = FileNameOf(position).ToQString();
    // Nothing is overwritten: a file that already has the position's own name wins, and the plain
    // one stays.
    if (own == plain || !files.contains(plain) || files.contains(own)) continue;
    std::ignore = RenameFile(folder / plain, folder / own);
  }
}

QStringList StopStore::DeleteOrphanFiles(const LotCounts& closed) {
  const auto name_of = [this](const PositionKey& key) {
    return FileNameOf(key).ToQString().toLower();
  };
  std::set<QString> in_use;
  for (const InvestorPosition_Lite& position : book_.positions()) in_use.insert(name_of(position));
  std::map<QString, int> closed_lots;
  for (const auto& [key, lots] : closed) closed_lots[name_of(key)] = lots;
  QStringList lost;
  const Path folder = context_.folder / "stoporder";
  for (const auto& [name, is_folder] : ListFolder(folder)) {
    if (is_folder || name.size() < kShortestOrphanName) continue;
    if (!name.endsWith(".sto", Qt::CaseInsensitive) || in_use.contains(name.toLower())) continue;
    context_.log.WriteTradeLog(TradeLogCode::kMessage, OrphanMessage(name));
    const Bytes content = ReadWholeFile(folder / name).value_or(Bytes());
    const StopOrderPointer stops = DecodeStopFile(content, context_.trading_day);
    // A code without closed lots counts as 0 here. Stops on 5 lots with 5 closed go without a
    // message; with 4 closed they are listed as lost.
    if (stops.ArmedVolume() > closed_lots[name.toLower()]) {
      lost += DescribeStops(PositionOfFile(name, stops), stops);
    }
    // Deletion waits until `state_` exists, when the changed positions' files are written too;
    // before that, `BeginState` has its task do it.
    orphans_.push_back(folder / name);
  }
  if (state_) RemoveOrphanFiles();
  return lost;
}

// Left behind, they would give their stops to the next such positions.
void StopStore::RemoveOrphanFiles() {
  for (const Path& orphan : std::exchange(orphans_, {})) {
    if (!RemoveFile(orphan)) ReportFailedSave();
  }
}

StopEdit::StopEdit(StopStore& store, const PositionKey& key, Listener listener)
    : store_(&store), key_(key), listener_(std::move(listener)) {
  // Must come before this edit is registered, or it would interrupt itself instead of the earlier
  // one.
  store.InterruptEdit();
  store.edit_ = this;
  LogStep("3|开始手动修改");
}

const InvestorPosition_Lite* StopEdit::position() const {
  return store_ ? store_->book_.FindPosition(key_) : nullptr;
}

bool StopEdit::Save(StopOrderPointer stops, bool removes_all) {
  InvestorPosition_Lite* edited = store_ ? store_->book_.FindPosition(key_) : nullptr;
  if (!edited) return false;
  stops.RemoveInvalid();
  // The callback gets the new list, without invalid entries, while the position still has the old
  // one. Sorting and trimming follow it, so whatever it changes is put in order as well.
  store_->on_change_(*edited, stops, removes_all);
  stops.NumberEntries();
  stops.Sort(edited->direction);
  stops.TrimToVolume(edited->volume);
  edited->stops = std::move(stops);
  store_->context_.log.WriteTradeLog(TradeLogCode::kStopEvent, "1|");
  // The user's own save is answered even when the disk is known to fail.
  store_->failure_reported_ = false;
  // The next login must take none of them for one that has fired and come back.
  store_->SaveState();
  store_->SaveStopOrders(*edited);
  return true;
}

void StopEdit::LogStep(const char* step) const {
  store_->context_.log.WriteTradeLog(TradeLogCode::kStopEvent,
                                     FormatGbk("%s|%s|%c|%c", step, key_.instrument_id,
                                               CodeOf(key_.direction), CodeOf(key_.hedge)));
}

// May be called repeatedly; later calls find no store and return. The log entry needs the store
// and so comes before the pointers are cleared. The position becomes due at once for
// `TakeUntested`, without the delay that a new fill gets.
void StopEdit::End() {
  if (!store_) return;
  LogStep("4|手动修改完毕");
  store_->untested_[key_] = TickCount();
  std::exchange(store_, nullptr)->edit_ = nullptr;
}

}  // namespace vexa
