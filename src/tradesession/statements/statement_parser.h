// Turns a daily statement into entries of the statistics series, by the layout of Clear.ini.
#pragma once

#include "platform/os/files/profile.h"
#include "tradesession/statements/statistics_series.h"

namespace vexa {

inline constexpr char kStatementLayoutFile[] = "..\\cfg\\Clear.ini";

class StatementParser {
 public:
  // A day that the series has already adds nothing.
  static void ParseStatement(GbkView text, const Profile& layout, StatementQueryContext& context,
                             StatisticsSeries& series);

 private:
  StatementParser(Gbk text, const Profile& layout, StatementQueryContext& context,
                  StatisticsSeries& series)
      : text_(std::move(text)), layout_(layout), context_(context), series_(series) {}

  // False: the rest of the statement is ignored.
  bool ParseBaseSection();
  bool ParseAssetSection();
  bool ParseBaseTable();
  bool ParseAssetTable();
  // False for one that is there already.
  bool RecordDate(GbkView date);
  bool IsBeforeStart() const { return date_.view() < context_.start_date.view(); }
  void CloseDay(GbkView date, double balance);

  // These are in statement_tables.cpp.
  void ParsePositionTable();
  void ParseFillsTable();
  void ParseCloseTable();

  const Gbk text_;
  const Profile& layout_;
  StatementQueryContext& context_;
  StatisticsSeries& series_;
  StatementDate date_;
};

}  // namespace vexa
