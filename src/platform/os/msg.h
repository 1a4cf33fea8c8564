// The name of every message. Their payloads are declared by the modules that send them.
#pragma once

namespace vexa {

enum class Msg {
  // To the main frame.
  kQuote = 2026,
  kFormulaEdited = 2125,
  kFormulaParametersChanged = 2126,
  kStyleChanged = 2128,
  kToggleTradeWindow = 2129,
  kAskForNotices = 2526,
  kLinkLost = 2527,
  kAlarmFired = 2530,
  kCaptionButton = 2531,
  kServerText = 2533,
  kNewsLine = 2548,
  kLinkedViewChanged = 2551,
  kOverlayRefused = 2556,
  kOrderLinesChanged = 2565,
  kTradeReply = 2566,
  kInfoReply = 2624,
  kMarketInfoStep = 2625,
  kRefreshSubscriptions = 2626,
  kBlockDeleted = 2627,
  kReinitActiveChart = 2629,
  kViewOptionsChanged = 2630,
  kPopupOpened = 2631,
  kPopupClosed = 2632,
  kShowPanelTab = 6025,

  // To the login window; the first two also go to the frame after a re-login.
  kLoginFailed = 2725,
  kLoginConnected = 2733,
  kLoginSyncingMarket = 2726,
  kLoginDone = 2727,
  kLoginConnecting = 2728,
  kLoginHandshake = 2729,
  kLoginVersionCheck = 2730,
  kLoginDownloadStep = 2731,
  kLoginNextServer = 2735,
  kLoginDataCenter = 2736,

  // To the page window.
  kZoomPane = 2534,
  kRestorePane = 2535,
  kSplitHorizontally = 2536,
  kSplitVertically = 2537,
  kClosePane = 2538,
  kShowQuoteTable = 2539,
  kShowTickChart = 2540,
  kShowTrendChart = 2541,
  kShowKLineChart = 2542,
  kShowBackground = 2543,
  kShowNews = 2544,
  kShowWebPage = 2545,
  kGoBack = 2546,
  kStepLeft = 2549,
  kStepRight = 2550,
  kShowOptionBoard = 2849,

  // To a view.
  kRankingReply = 2529,
  kSortByColumn = 2532,
  kInitView = 2547,
  kToggleInfoPanel = 2553,
  kShowPeriodMenu = 2554,
  kShowZone = 2555,
  kHistoryChanged = 2559,
  kHistoryBatchEnd = 2560,
  kOrderChanged = 2633,
  kReloadDrawnLines = 2634,
  kEmbeddedPanelWanted = 6024,

  // From an edit to its parent.
  kEditUp = 4024,
  kEditDown = 4025,
  kEditRight = 4026,
  kEditLeft = 4027,

  // From a pop-up to its opener.
  kColorPicked = 5027,
};

}  // namespace vexa
