// The trader seats of TraderSeat.ini. A seat brings a broker's default trade settings and the
// layout of its statements. UI thread only.
#pragma once

#include <vector>

#include "platform/os/gbk.h"

namespace vexa {

class TraderSeatMgr {
 public:
  static TraderSeatMgr& GetInstance();
  static void ReleaseInstance();

  void Reload();
  void Clear() { seats_.clear(); }
  // Reloads, and tells the selected seat: -1 for none.
  int LoadSeats();
  std::vector<Gbk> ListSeatNames() const;

  // Copies the seat's files over cfg's Consign.ini and Clear.ini. False when one was not copied.
  bool SelectSeat(int index) const;
  // Records the choice. False when it was not saved.
  bool ApplySeat(int index) const;
  // Does nothing where no seat is configured: the two files are then no copies.
  void DeleteActiveSeatFiles() const;

 private:
  struct Seat {
    Gbk name;
    Gbk consign_file;
    Gbk clear_file;
  };

  TraderSeatMgr() { Reload(); }
  bool HasSeat(int index) const { return index >= 0 && index < std::ssize(seats_); }

  std::vector<Seat> seats_;
};

}  // namespace vexa
