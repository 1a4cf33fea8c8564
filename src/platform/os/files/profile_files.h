// INI files on disk, through one cache that all users of a file share. Any thread may call.
#pragma once

#include <functional>
#include <memory>

#include "platform/os/files/file.h"
#include "platform/os/files/profile.h"

namespace vexa {

// The file as it is now, whoever changed it last; empty if it is missing. Hold the pointer for as
// long as views into it are in use.
std::shared_ptr<const Profile> LoadProfile(const Path& path);

// Makes any number of changes and saves once, as SaveFile does, if they changed anything. `edit`
// may read profiles, but not edit this one again.
[[nodiscard]] bool EditProfile(const Path& path, const std::function<void(Profile&)>& edit,
                               const SaveOptions& options = {});

Gbk GetProfileString(const Path& path, GbkView section, GbkView key, GbkView fallback = {});
int GetProfileInt(const Path& path, GbkView section, GbkView key, int fallback);
[[nodiscard]] bool WriteProfileString(const Path& path, GbkView section, GbkView key,
                                      GbkView value);

}  // namespace vexa
