/*
 * Applies an edit to the lines in memory, saves them, and tells the other live lists of the same
 * owner to reload.
 */
#include "drawing/control/line_list.h"

#include "platform/os/prompt.h"

namespace vexa {
namespace {

std::vector<LineList*> live_line_lists;

}  // namespace

LineList::LineList() { live_line_lists.push_back(this); }

LineList::~LineList() { std::erase(live_line_lists, this); }

void LineList::Load(const LineOwner& owner) {
  owner_ = owner;
  std::optional<std::vector<TLine>> stored = owner.empty() ? std::nullopt : LoadStoredLines(owner);
  complete_ = stored.has_value();
  lines_ = std::move(stored).value_or(std::vector<TLine>());
}

void LineList::Change(const LineOwner& owner, const LineEdit& edit) {
  if (owner.empty()) return;
  // Otherwise the edit runs on the stored lines themselves, so an incomplete list never overwrites
  // them.
  const bool whole = owner == owner_ && complete_;
  if (whole) {
    const std::vector<TLine> before = lines_;
    edit(lines_);
    if (lines_ == before) return;
  }
  const LineEdit replace = [this](std::vector<TLine>& stored) { stored = lines_; };
  if (!EditStoredLines(owner, whole ? replace : edit)) return ShowError(kLinesNotSaved);
  for (LineList* list : live_line_lists) {
    // This list is told as well when the edit bypassed its memory.
    if (list->owner_ == owner && !(list == this && whole)) Q_EMIT list->Outdated();
  }
}

}  // namespace vexa
