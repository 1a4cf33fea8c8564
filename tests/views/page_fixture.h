// A page over a small store with two blocks, whose tables and charts only take notes.
#pragma once

#include <gmock/gmock.h>

#include "core/settings/configure_mgr.h"
#include "support/marketdata/test_store.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"
#include "support/views/test_page.h"
#include "views/child_view.h"

namespace vexa {

// Stands in for real views: it records the notices it gets and its size at each initialisation, so
// tests can check how often, when and with what the page called it.
class ProbeView : public TChildView {
 public:
  using TChildView::TChildView;

  void Notify(const ViewNotice& notice) override { notices.push_back(notice); }
  void InitView() override { sizes_at_init.push_back(size()); }
  // Inserts an entry even when the view has no instrument set, so such a view still counts in the
  // set.
  void CollectStocks(std::set<STKMS>& stocks) const override {
    stocks.insert(STKMS::FromStkPtr(attr_.stock));
  }
  // Changes the attributes in place, without going through the page as ReplaceView does.
  VIEW_ATTR_15& edit() { return attr_; }

  std::vector<ViewNotice> notices;
  std::vector<QSize> sizes_at_init;
};

class PageFixture : public testing::Test {
 protected:
  static ViewFactory ProbeFactory() {
    ViewFactory factory;
    for (ViewType type : {ViewType::kReport, ViewType::kKLine, ViewType::kNews}) {
      factory.Register<ProbeView>(type);
    }
    return factory;
  }

  static BlockId AddBlock(GbkView identity, GbkView name, std::vector<STKPTR> items) {
    return Blocks().SetBlock(
        {.identity = identity, .name = name, .items = items, .kind = BlockKind::kMarket});
  }

  PageFixture() {
    ConfigureMgr::GetInstance().SetString(ConfigFile::kSetting, "Parameter", "SysBlocks",
                                          "metal sugar");
  }

  // Throws std::bad_cast if the view is not a probe.
  static ProbeView& Probe(TMultiViewChild& view) { return dynamic_cast<ProbeView&>(view); }
  TMultiViewMain& window() { return page_.window(); }
  ProbeView& ShowTable() { return Probe(page_.Show(DefaultViewAttr(ViewType::kReport))); }

  // The order of these members matters: the handles are looked up in store_, the blocks are made
  // of the handles, and page_ comes last so that it is destroyed before all it uses.
  TestStore store_;
  ScriptedPrompts prompts_;
  const STKPTR copper_ = TestStore::Stock("010101");
  const STKPTR gold_ = TestStore::Stock("010902");
  const STKPTR sugar_ = TestStore::Stock("030101");
  const BlockId metal_block_ = AddBlock("ID_METAL", "metal", {copper_, gold_});
  const BlockId sugar_block_ = AddBlock("ID_SUGAR", "sugar", {sugar_});
  TestPage page_{ProbeFactory()};
};

}  // namespace vexa
