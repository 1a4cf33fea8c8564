// The pages that the simulator makes up from its markets.
//
//   /f10/0101.html    the terms and contracts of a product, by its code without the month
//   /news             how the main contracts stand; /news/Index/... is the same
//   /news/...         a pop-up message
//   /bank/transfer    the broker's bank page; also /bank/deposit and /bank/withdraw
//
// Besides, /clock/20:28 takes the markets to that time of day in fast motion.
#pragma once

#include <optional>

#include <QByteArray>
#include <QString>

namespace vexa {

class SimWorld;

enum class Charset { kGbk, kUtf8 };

struct Article {
  QString title;
  QString html;
};

struct WebPage {
  QByteArray body;
  QByteArray content_type = "text/html; charset=utf-8";
  // If set, the browser is sent there for the answer.
  QByteArray moved_to = {};
};

inline constexpr char kSlowNetworkPage[] = "notice/slow-network.html";

std::optional<Article> WriteArticle(SimWorld& world, const QString& path);
WebPage Typeset(const Article& article, Charset charset);

}  // namespace vexa
