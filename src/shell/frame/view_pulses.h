// The timer's notices to the views: sort again, turn a page, refresh, and the charts' second.
#pragma once

#include <cstdint>

namespace vexa {

enum class TimerPulse;
struct FrameHooks;
class FramePage;

class ViewPulses {
 public:
  ViewPulses(FrameHooks& hooks, FramePage& page);

  // The three intervals, from Setting.ini.
  void LoadRefreshTiming();
  int page_seconds() const { return turn_page_.interval; }
  void SavePageSeconds(int seconds);
  // 循环报价: quote tables turn their pages by themselves.
  bool paging() const { return paging_; }
  void set_paging(bool on) { paging_ = on; }

 private:
  struct Beat {
    bool IsDue(uint32_t second);

    int interval = 0;
    uint32_t last = 0;
  };

  void OnSecond(uint32_t second);
  void Notify(TimerPulse pulse);

  FramePage& page_;
  Beat sort_;
  Beat turn_page_;
  Beat refresh_;
  bool paging_ = false;
};

}  // namespace vexa
