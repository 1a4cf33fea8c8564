// All that the information server answers from.
#pragma once

#include <map>
#include <optional>
#include <set>

#include <QHostAddress>

#include "net/wire/requests.h"
#include "sim/market/world.h"

namespace vexa {

struct Refusal {
  uint8_t code = 0;
  Gbk text;
};

// Any user and password will do.
struct LoginPolicy {
  std::optional<Refusal> refusal;
  std::optional<QHostAddress> redirect;
  // Market codes that the account may not see.
  std::set<uint16_t> denied_markets;
};

// A file that the terminal fetches into its cfg folder.
struct ServedFile {
  Bytes content;
  // Who gets it.
  uint32_t broker_id = kCommonFilesBroker;
};

// Ways in which another server may differ from ours.
struct ServerHabits {
  bool ranks_backwards = false;
  bool lists_markets_backwards = false;
  // Comes before the code of every stock type.
  Gbk group_prefix;
  // Market codes: one whose name table breaks off after its first record, and one with no folder.
  uint16_t broken_names = 0;
  uint16_t no_folder = 0;
};

struct InfoContent {
  SimWorld& world;
  // The date of the served files.
  SimTime started;
  LoginPolicy login;
  int32_t newest_client_version = 0;
  // By name; the list of them is made from this.
  std::map<Gbk, ServedFile> files;
  // Each pop-up message is a page of the news server; its number is its position, from 1.
  std::vector<Gbk> popup_pages;
  ServerHabits habits;
};

}  // namespace vexa
