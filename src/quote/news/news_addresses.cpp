/*
 * Builds the addresses of news and background pages from the "News" section of the settings. Each
 * address function returns an empty string when the setting it starts from is missing, which
 * callers can test for.
 */
#include "quote/news/news_addresses.h"

#include <QRandomGenerator>

#include "core/settings/configure_mgr.h"
#include "core/time/gregorian.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr size_t kMaxAddressSize = 255;
constexpr size_t kMaxOemSize = 31;
constexpr int kRandomLimit = 0x8000;
constexpr size_t kMonthDigits = 2;

Gbk NewsSetting(ConfigFile file, GbkView key, size_t max_size) {
  return ConfigureMgr::GetInstance().GetString(file, "News", key).view().Left(max_size);
}

}  // namespace

bool WebNewsEnabled() {
  return ConfigureMgr::GetInstance().GetInt(ConfigFile::kSetting, "News", "WebNews", 1) == 1;
}

QString NewsServerAddress() {
  return NewsSetting(ConfigFile::kSetting, "URL", kMaxAddressSize).ToQString();
}

QString WebNewsAddress() {
  QString address = NewsServerAddress();
  if (address.isEmpty()) return {};
  const Gbk oem = NewsSetting(ConfigFile::kUserSetting, "OEM", kMaxOemSize);
  if (!oem.empty()) address += Format("/Index/%sIndex.html", oem);
  // From 0 to 32767.
  const int number = QRandomGenerator::global()->bounded(kRandomLimit);
  // An address that already has a query gets the number as a further parameter, "&123" rather than
  // "?123".
  const QString suffix = Format(address.contains(u'?') ? "&%d" : "?%d", number);
  // Cuts the suffix to keep the whole within 255 characters: at 252, "?123" becomes "?12". For a
  // longer address the unsigned difference wraps, turns negative as qsizetype, and is raised to 0.
  return address + suffix.left(std::max<qsizetype>(kMaxAddressSize - address.size(), 0));
}

QString BackgroundPageAddress(GbkView code) {
  const Gbk host = NewsSetting(ConfigFile::kSetting, "F10Host", kMaxAddressSize);
  // A code of two characters or fewer would leave no variety before the month.
  if (host.empty() || code.size() <= kMonthDigits) return {};
  const GbkView variety = code.Left(code.size() - kMonthDigits);
  // "AB05" splits into "AB" and 5, and "AB13" is refused below, as there is no month 13.
  const int month = code.Mid(variety.size()).ToInt();
  if (month < 1 || month > kMonthsPerYear) return {};
  const QByteArray name = QByteArray(variety.bytes().data(), variety.size()).toPercentEncoding();
  return Format("%s/f10/%s.html", host, name.constData());
}

}  // namespace vexa
