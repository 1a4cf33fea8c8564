// What the status line of the login window says about each step. An empty text: nothing new.
#pragma once

#include <QString>

namespace vexa {

struct DataCenterLoading;
struct LoginDownloadStep;
struct LoginVersionStep;
struct SyncingMarket;

QString ConnectingText();
QString HandshakeText();
QString ProgressText(const LoginVersionStep& step);
QString ProgressText(const LoginDownloadStep& step);
QString ProgressText(const SyncingMarket& step);
QString ProgressText(const DataCenterLoading& step);
QString FailureText(const QString& reason);

}  // namespace vexa
