// For tests in the embedded browser.
#pragma once

#include <gtest/gtest.h>

#include <QString>

class QWidget;

namespace vexa {

class TestSimulator;

// Points the home's shipped addresses at the simulator.
void UseWebServer(const TestSimulator& simulator);

// Waits until the one WebView in `window` shows a page with that title.
[[nodiscard]] testing::AssertionResult ShowsPage(QWidget& window, const QString& title);

}  // namespace vexa
