// The configuration files that depend on what is listed, which only the server can know.
#pragma once

#include "sim/info/info_content.h"

namespace vexa {

std::map<Gbk, ServedFile> StandardFiles(const SimWorld& world);

// The one that tells what each virtual contract mirrors.
inline constexpr GbkView kVirtualContractsFile = "vmap4clnt.ini";
ServedFile VirtualContractsFile(const SimWorld& world);

}  // namespace vexa
