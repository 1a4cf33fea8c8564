/*
 * Builds HTML pages from the state of the simulated markets. WriteArticle chooses by path among a
 * product's background, a report on the main contracts, pop-up texts and bank pages, and returns
 * nothing for an unknown path. Typeset then wraps the article in the common template and encodes
 * it.
 */
#include "sim/web/web_pages.h"

#include "core/percent.h"
#include "platform/os/format.h"
#include "sim/market/world.h"

namespace vexa {
namespace {

constexpr QStringView kBackgroundFolder = u"/f10/";
constexpr QStringView kPageSuffix = u".html";
constexpr size_t kDigitsOfMonth = 2;

// A format string: %% stands for a plain percent sign, and the three %s take the title twice and
// then the body.
constexpr char kTemplate[] = R"(<!DOCTYPE html>
<html lang="zh-CN"><title>%s</title>
<style>
  body { margin: 0 auto; padding: 8px 20px; max-width: 760px; font: 14px/1.7 sans-serif; color: #222 }
  h1 { margin: 8px 0 14px; font-size: 19px; color: #1d5a96; border-bottom: 2px solid }
  table { width: 100%%; margin-bottom: 18px; border-collapse: collapse }
  th, td { padding: 3px 12px; text-align: left; border-bottom: 1px solid #dde5ee }
  th { background: #eef4fa; font-weight: normal; color: #456 }
  a { color: #1d5a96; text-decoration: none }
  .up { color: #d01818 } .down { color: #0a8a3a } footer { font-size: 12px; color: #999 }
</style>
<h1>%s</h1>%s<footer>本页由模拟服务器生成，不构成投资建议。</footer></html>)";

// The table is left open, so whoever uses this appends rows and then the closing tag. The five
// columns match the cells of QuoteRow.
constexpr char kQuotesHead[] = "<table><tr><th>合约<th>交易所<th>最新价<th>涨跌幅<th>持仓量";

QString ProductOf(const SimListing& listing) {
  // Drops the two digits of the month, so 010104 becomes 0101. A code of two characters or fewer
  // gives an empty string.
  const GbkView code = listing.code;
  return code.size() > kDigitsOfMonth ? code.Left(code.size() - kDigitsOfMonth).ToQString()
                                      : QString();
}

QString QuoteRow(SimMarket& market, SimInstrument& instrument) {
  const SimListing& listing = instrument.listing();
  const SimQuote& quote = market.Live(instrument).quote();
  // Without a last price the reference stands in, and the change comes out as 0, styled as up. A
  // last price of 102 against a reference of 100 is +2.00%. The divisor is applied to the
  // displayed price only, as it would cancel out in the ratio.
  const double last = quote.last != 0 ? quote.last : quote.Reference();
  const double change = (last / quote.Reference() - 1) * kPercent;
  return Format("<tr><td><a href='/f10/%s.html'>%s</a><td>%s<td>%.*f<td class=%s>%+.2f%%<td>%u",
                ProductOf(listing), listing.name, market.exchange().name, listing.decimals,
                last / instrument.divisor(), change < 0 ? "down" : "up", change,
                quote.open_interest);
}

QString TermsTable(const SimInstrument& instrument) {
  const SimListing& listing = instrument.listing();
  return Format(
      "<table><tr><th>上市交易所<td>%s<th>类别<td>%s"
      "<tr><th>合约乘数<td>%d<th>最小变动价位<td>%g"
      "<tr><th>涨跌停板幅度<td>%s<th>行情档位<td>%d</table>",
      instrument.exchange().name, instrument.group().name, listing.trade_unit, listing.tick,
      listing.limit > 0 ? Format("%g%%", listing.limit * kPercent) : QString("无"),
      instrument.group().depth);
}

// "沪铜" of "沪铜2604".
QString ProductName(const SimListing& listing) {
  QString name = listing.name.ToQString();
  while (!name.isEmpty() && name.back().isDigit()) name.chop(1);
  return name;
}

std::optional<Article> BackgroundArticle(SimWorld& world, QStringView product) {
  for (SimMarket& market : world.markets()) {
    std::optional<Article> article;
    for (SimInstrument* instrument : market.instruments()) {
      const SimListing& listing = instrument->listing();
      // Instruments with mirrors are the ones that MarketReport lists, so they are left out here.
      if (listing.option || !listing.mirrors.empty() || ProductOf(listing) != product) continue;
      if (!article) {
        // The first match supplies the title and the terms for the whole product. The first market
        // with a match also ends the search.
        article = {ProductName(listing) + " 背景资料", TermsTable(*instrument) + kQuotesHead};
      }
      article->html += QuoteRow(market, *instrument);
    }
    if (article) return Article{article->title, article->html + "</table>"};
  }
  return std::nullopt;
}

Article MarketReport(SimWorld& world) {
  QString table = kQuotesHead;
  for (SimMarket& market : world.markets()) {
    for (SimInstrument* instrument : market.instruments()) {
      if (!instrument->listing().mirrors.empty()) table += QuoteRow(market, *instrument);
    }
  }
  return {"期市快讯",
          "<p>各品种主力合约的最新行情如下，点击名称可查看背景资料。" + table + "</table>"};
}

std::optional<Article> BankArticle(QStringView path) {
  constexpr std::pair<QStringView, const char*> kTitles[] = {
      {u"/bank/transfer", "银期转帐"}, {u"/bank/deposit", "入金"}, {u"/bank/withdraw", "出金"}};
  for (const auto& [page, title] : kTitles) {
    if (page == path) return Article{title, "<p>模拟账户在开户时已存入资金，无需办理出入金。"};
  }
  return std::nullopt;
}

}  // namespace

std::optional<Article> WriteArticle(SimWorld& world, const QString& path) {
  if (path.startsWith(kBackgroundFolder) && path.endsWith(kPageSuffix)) {
    // Turns /f10/0101.html into 0101. The folder ends in a slash and the suffix starts with a dot,
    // so the two cannot overlap and there is enough to chop.
    return BackgroundArticle(world, path.mid(kBackgroundFolder.size()).chopped(kPageSuffix.size()));
  }
  // The order matters: index pages also start with /news/, and a path there that no test catches
  // gets the general notice at the end.
  if (path == u"/news" || path.startsWith(u"/news/Index/")) return MarketReport(world);
  if (!path.startsWith(u"/news/")) return BankArticle(path);
  if (path.endsWith(kSlowNetworkPage)) {
    return Article{"网络提示", "<p>您的网络较慢，行情可能有延迟。请检查网络连接。"};
  }
  return Article{"系统公告", "<p>临近交割月的合约波动较大，请注意控制持仓风险。"};
}

WebPage Typeset(const Article& article, Charset charset) {
  const QString html = Format(kTemplate, article.title, article.title, article.html);
  if (charset == Charset::kUtf8) return {html.toUtf8()};
  // The bytes and the declared charset have to agree. The UTF-8 branch relies on the default
  // content type of WebPage.
  return {QByteArray::fromStdString(Gbk(html).bytes()), "text/html; charset=gbk"};
}

}  // namespace vexa
