// Runs the commands that hot keys, the keyboard search, menu items and tool buttons share.
#pragma once

#include <functional>
#include <map>

#include "core/keys/commands.h"

class QWidget;

namespace vexa {

class ViewHost;
class ViewNavigator;
class ViewPulses;

// What the commands act on.
struct CommandTargets {
  QWidget& window;
  ViewHost& host;
  ViewNavigator& navigator;
  ViewPulses& pulses;
};

class CommandExecutor {
 public:
  explicit CommandExecutor(const CommandTargets& targets) : targets_(targets) {}

  // For a command that is done by another of the frame's collaborators.
  void Bind(Command command, std::function<void()> run) { bound_[command] = std::move(run); }

  // False when nothing does the command.
  bool IsAvailable(Command command) const;
  // Does nothing for one that is not available, or does not apply to the active view.
  void ExecuteCommand(Command command);

 private:
  const CommandTargets targets_;
  std::map<Command, std::function<void()>> bound_;
};

}  // namespace vexa
