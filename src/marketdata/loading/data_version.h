// Keeps data that an older layout wrote away from this one.
#pragma once

namespace vexa {

// Renames an outdated data folder to data_0, data_1 ... and leaves one marked as current. Run it
// before anything is written there.
void PrepareDataFolder();

}  // namespace vexa
