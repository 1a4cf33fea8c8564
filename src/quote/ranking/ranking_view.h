// The ranking view: the leaders of one block by nine criteria, in three rows of three panes.
//
// It changes only at a refresh. Its instrument is that of the selected row, if that holds one, and
// what the user has chosen stays selected while its pane ranks it.
#pragma once

#include <optional>

#include "quote/ranking/ranking_pane.h"
#include "views/child_view.h"
#include "views/places_before.h"

namespace vexa {

class TInteSort : public TChildView {
  Q_OBJECT

 public:
  struct Selection {
    bool operator==(const Selection&) const = default;

    int pane = 0;
    int row = 0;
  };

  explicit TInteSort(const ViewSetup& setup);

  void Notify(const ViewNotice& notice) override;
  void InitView() override;
  void CollectStocks(std::set<STKMS>& stocks) const override;
  void BeforeBlocksRebuilt() override;
  void AfterBlocksRebuilt(uint8_t market_index) override;

  // Null for a view whose first block was missing or empty: it stays blank.
  const RankingModel* model() const { return model_ ? &*model_ : nullptr; }
  const SortChildShared& look() const { return look_; }
  Selection selection() const { return selection_; }

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

 private:
  BlockId block_id() const { return attr_.blocks.empty() ? BlockId::kNone : attr_.blocks.front(); }
  void SetBlock(BlockId block);
  void SwitchBlock(BlockId block);
  void RequestRankings();
  void AttachMenu();
  void LayOutPanes();

  // Both wrap around, from pane to pane.
  Selection StepAcross(int step) const;
  Selection StepDown(int step) const;
  // As the user does it: the order panels get the instrument.
  void Select(Selection selection);
  // It only takes the keyboard there, as a click on a title does.
  void MoveTo(Selection selection);
  void FollowSelection();
  void OnPaneFilled(int pane);
  void KeepPlaces(int pane);
  STKPTR StockAt(Selection place) const;
  // Among the rows that show.
  std::optional<int> FindRow(int pane, STKPTR stock) const;
  void OpenChart();

  std::optional<RankingModel> model_;
  QStringView name_sample_;
  SortChildShared look_;
  Selection selection_;
  // Where the view was left, until its pane is filled.
  STKPTR left_at_;
  PlacesBefore places_;
  // The last press met a row that has only just come there, and did nothing.
  bool has_missed_ = false;
  // While the blocks are being rebuilt.
  BlockIdentity block_identity_;
};

}  // namespace vexa
