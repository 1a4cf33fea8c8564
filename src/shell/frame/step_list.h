// Lists through which the frame's collaborators take part in something, without its knowing them.
//
// They are filled while the frame is put together, and never while they run.
#pragma once

#include <algorithm>
#include <functional>
#include <vector>

namespace vexa {

// Runs in the order of `Stage`, and within a stage in the order of adding.
template <typename Stage, typename... Args>
class StepList {
 public:
  void Add(Stage stage, std::function<void(Args...)> step) {
    const auto place = std::ranges::upper_bound(steps_, stage, {}, &Step::stage);
    steps_.insert(place, {stage, std::move(step)});
  }
  void Run(Args... args) const {
    for (const Step& step : steps_) step.run(args...);
  }

 private:
  struct Step {
    Stage stage;
    std::function<void(Args...)> run;
  };

  std::vector<Step> steps_;
};

// For when the order does not matter.
template <typename... Args>
class Listeners {
 public:
  void Add(std::function<void(Args...)> listener) { listeners_.push_back(std::move(listener)); }
  void Run(Args... args) const {
    for (const auto& listener : listeners_) listener(args...);
  }

 private:
  std::vector<std::function<void(Args...)>> listeners_;
};

}  // namespace vexa
