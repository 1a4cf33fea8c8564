/*
 * Reads the names of news kinds, their branches and the user's filter from one INI file, and
 * writes the filter back. The filter is a bit per kind, spread over four 32-bit words.
 * LoadNewsTypes uses it to leave out disabled kinds, whereas LoadNewsKindNames ignores it, so that
 * a chooser can offer them all.
 */
#include "quote/news/news_types.h"

#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr char kNewsTypeFile[] = "..\\CFG\\NewsType.INI";
constexpr GbkView kOwnSection = "NEWSTYPE";
constexpr GbkView kBrokerSection = "OEMNEWS";

constexpr size_t kMaxNameSize = 11;
constexpr size_t kMaxBranches = 16;
constexpr size_t kMaxBranchTitleSize = 9;
constexpr size_t kMaxKeywords = 16;
constexpr size_t kMaxKeywordSize = 15;

GbkView NameOf(const Profile& file, GbkView section, int kind) {
  return file.GetString(section, FormatGbk("ID%d", kind));
}

// The title comes first, then the keywords, up to the first empty one: "Gold,price,,mint" gives
// the title " Gold " and the single keyword "price". Text without keywords gives a branch that
// BranchesOf takes for the end.
NewsBranch ParseBranch(GbkView text) {
  const std::vector<GbkView> fields = text.Split(',');
  if (fields.empty()) return {};
  NewsBranch branch{FormatGbk(" %s ", fields[0].Left(kMaxBranchTitleSize))};
  for (size_t i = 1; i < fields.size() && i <= kMaxKeywords && !fields[i].empty(); ++i) {
    branch.Keywords.emplace_back(fields[i].Left(kMaxKeywordSize));
  }
  return branch;
}

std::vector<NewsBranch> BranchesOf(const Profile& file, int kind) {
  std::vector<NewsBranch> branches;
  // Branches are numbered from 1, as in "ID3_BRANCH1", without gaps: if the second is missing, the
  // third is not read.
  while (branches.size() < kMaxBranches) {
    const Gbk key = FormatGbk("ID%d_BRANCH%d", kind, branches.size() + 1);
    NewsBranch branch = ParseBranch(file.GetString(kOwnSection, key));
    if (branch.Keywords.empty()) break;
    branches.push_back(std::move(branch));
  }
  return branches;
}

}  // namespace

NewsFilter NewsFilter::Load() {
  const Gbk text = GetProfileString(kNewsTypeFile, kOwnSection, "Filter");
  const std::vector<GbkView> fields = text.view().Split(',');
  NewsFilter filter;
  for (size_t i = 0; i < fields.size() && i < filter.words_.size(); ++i) {
    // The words are stored as signed numbers. Kind 32 alone is the top bit of the first word,
    // written as -2147483648 and turned back into the same bit here.
    filter.words_[i] = static_cast<uint32_t>(fields[i].ToInt());
  }
  return filter;
}

bool NewsFilter::Save() const {
  const auto word = [this](size_t i) { return static_cast<int32_t>(words_[i]); };
  // One number for each of the 128 / 32 = 4 words; a change of kLastNewsKind would have to change
  // this format too.
  return WriteProfileString(kNewsTypeFile, kOwnSection, "Filter",
                            FormatGbk("%d,%d,%d,%d", word(0), word(1), word(2), word(3)));
}

NewsTypes LoadNewsTypes() {
  const NewsFilter filter = NewsFilter::Load();
  const auto file = LoadProfile(kNewsTypeFile);
  NewsTypes types;
  for (int kind = 1; kind < kLastNewsKind; ++kind) {
    if (!filter.Has(kind)) continue;
    // The name is only a view until the record is built, so the profile must stay loaded
    // throughout the loop.
    const GbkView name = NameOf(*file, kOwnSection, kind).Left(kMaxNameSize);
    if (!name.empty()) types.push_back({kind, name, BranchesOf(*file, kind)});
  }
  return types;
}

std::vector<NamedNewsKind> LoadNewsKindNames() {
  const auto file = LoadProfile(kNewsTypeFile);
  std::vector<NamedNewsKind> kinds;
  // The broker's section is read in full before ours, so its names come first whatever their kind.
  for (const GbkView section : {kBrokerSection, kOwnSection}) {
    for (int kind = 1; kind <= kLastNewsKind; ++kind) {
      const GbkView name = NameOf(*file, section, kind);
      if (!name.empty()) kinds.push_back({kind, name.ToQString()});
    }
  }
  return kinds;
}

}  // namespace vexa
