/*
 * Keeps the configured seats in memory and puts the files of the chosen one in the active place. A
 * seat is known by its position in the list, so an index holds only until the configuration
 * changes and is reloaded. SelectSeat copies and ApplySeat records; neither does the other's work.
 */
#include "tradegw/trader_seat_mgr.h"

#include "core/settings/configure_mgr.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr char kSeatFolder[] = "..\\cfg\\seats";
constexpr char kActiveConsignFile[] = "..\\cfg\\Consign.ini";
constexpr char kActiveClearFile[] = "..\\cfg\\Clear.ini";
constexpr size_t kSeatFields = 3;

std::unique_ptr<TraderSeatMgr> seat_manager;

bool CopySeatFile(GbkView name, const Path& active) {
  if (!IsPlainName(name)) return false;
  // Every start selects the seat again, and need not wait for the disk.
  const Path file = Path(kSeatFolder) / name;
  const std::optional<Bytes> content = ReadWholeFile(file);
  // A missing seat file fails before the active one is touched.
  return content && (content == ReadWholeFile(active) || CopyFile(file, active));
}

}  // namespace

TraderSeatMgr& TraderSeatMgr::GetInstance() {
  // Made again on the first call after ReleaseInstance, which leaves earlier references dangling.
  if (!seat_manager) seat_manager.reset(new TraderSeatMgr);
  return *seat_manager;
}

void TraderSeatMgr::ReleaseInstance() { seat_manager.reset(); }

void TraderSeatMgr::Reload() {
  Clear();
  for (;;) {
    // The count so far is the number of the next key, so a gap ends the list: with Seat0, Seat1
    // and Seat3, two are loaded.
    const std::vector<Gbk> fields = ConfigureMgr::GetInstance().GetStringList(
        ConfigFile::kTraderSeat, "SeatList", FormatGbk("Seat%d", seats_.size()));
    if (fields.size() < kSeatFields) return;
    seats_.push_back({fields[0], fields[1], fields[2]});
  }
}

int TraderSeatMgr::LoadSeats() {
  Reload();
  const int index = ConfigureMgr::GetInstance().GetInt(ConfigFile::kTraderSeat, "User", "Seat", -1);
  // The recorded index may be out of range by now: 5 with two seats gives -1.
  return HasSeat(index) ? index : -1;
}

std::vector<Gbk> TraderSeatMgr::ListSeatNames() const {
  std::vector<Gbk> names;
  std::ranges::transform(seats_, std::back_inserter(names), &Seat::name);
  return names;
}

bool TraderSeatMgr::SelectSeat(int index) const {
  return HasSeat(index) && CopySeatFile(seats_[index].consign_file, kActiveConsignFile) &&
         CopySeatFile(seats_[index].clear_file, kActiveClearFile);
}

bool TraderSeatMgr::ApplySeat(int index) const {
  return HasSeat(index) &&
         ConfigureMgr::GetInstance().SetInt(ConfigFile::kTraderSeat, "User", "Seat", index);
}

void TraderSeatMgr::DeleteActiveSeatFiles() const {
  if (seats_.empty()) return;
  RemoveFile(kActiveConsignFile);
  RemoveFile(kActiveClearFile);
}

}  // namespace vexa
