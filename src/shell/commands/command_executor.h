// Runs the commands that hot keys, the keyboard search, menu items and tool buttons share.
#pragma once

#include <functional>
#include <map>

#include "core/keys/commands.h"

namespace vexa {

class TMFrame;

class CommandExecutor {
 public:
  explicit CommandExecutor(TMFrame& frame) : frame_(frame) {}

  // For a command that is done by another of the frame's collaborators.
  void Bind(Command command, std::function<void()> run) { bound_[command] = std::move(run); }

  // False when nothing does the command, or this build lacks the kind of view that it needs.
  bool IsAvailable(Command command) const;
  // Does nothing for one that is not available, or does not apply to the active view.
  void ExecuteCommand(Command command);

 private:
  TMFrame& frame_;
  std::map<Command, std::function<void()>> bound_;
};

}  // namespace vexa
