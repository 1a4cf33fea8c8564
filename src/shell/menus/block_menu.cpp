// The items hold identities, as a reload may give a block another id.
#include "marketdata/user_market/block_menu.h"

#include "core/text.h"
#include "marketdata/block/block_group.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/main_frame.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "shell/tools/block_editing.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

constexpr char kOwnBlocksName[] = "OwnBlocks";

void AddBlockItem(TMFrame& frame, TMenuItem& menu, const QString& name, const Gbk& identity) {
  TMenuItem& item = menu.Add(DoubleAmpersands(name), [&frame, identity] {
    const BLOCK* block = Blocks().FindBlockByIdentity(identity);
    if (block) frame.navigator().ShowBlock(block->id);
  });
  // The tree also names blocks that come and go, such as those of a bond future's months.
  QObject::connect(&menu, &TMenuItem::OnClick, &item, [&item, identity] {
    item.SetEnabled(Blocks().FindBlockByIdentity(identity) != nullptr);
  });
}

void AddBlockItem(TMFrame& frame, TMenuItem& menu, const BLOCK& block) {
  AddBlockItem(frame, menu, block.name.ToQString(), block.identity.view());
}

void DropLastIfEmpty(TMenuItem& menu) {
  if (menu.Items().back()->Count() == 0) menu.Delete(menu.Count() - 1);
}

void AddTree(TMFrame& frame, TMenuItem& menu, const std::vector<BlockMenuEntry>& entries) {
  for (const BlockMenuEntry& entry : entries) {
    switch (entry.kind) {
      case BlockMenuEntry::Kind::kSubmenu:
        AddTree(frame, menu.Add(DoubleAmpersands(entry.caption)), entry.children);
        DropLastIfEmpty(menu);
        break;
      case BlockMenuEntry::Kind::kSeparator:
        menu.AddSeparator();
        break;
      case BlockMenuEntry::Kind::kBlock:
        AddBlockItem(frame, menu, entry.caption, entry.identity);
        break;
    }
  }
}

void AddSystemBlocks(TMFrame& frame, TMenuItem& menu) {
  for (const BlockTypeInfo& type : Blocks().BlockTypeTable()) {
    if (type.kind != BlockTypeKind::kSystem) continue;
    TMenuItem& submenu = menu.Add(DoubleAmpersands(type.name.ToQString()));
    for (const BlockId id : type.blocks) {
      if (const BLOCK* block = Blocks().FindBlockById(id)) AddBlockItem(frame, submenu, *block);
    }
    DropLastIfEmpty(menu);
  }
}

void RebuildSelfSelectMenu(TMFrame& frame, TMenuItem& menu) {
  delete menu.findChild<TMenuItem*>(kOwnBlocksName);
  TMenuItem& submenu = menu.Add("自选板块").SetName(kOwnBlocksName);
  for (const BLOCK* block : UserBlocks()) AddBlockItem(frame, submenu, *block);
  DropLastIfEmpty(menu);
}

void BuildBlockMenu(TMFrame& frame) {
  TMenuItem& menu = frame.menus().Item(MenuId::kBlocks);
  AddTree(frame, menu, CBlockTreeMgr::FillTree());
  menu.AddSeparator();
  AddSystemBlocks(frame, menu);
  // At every opening, so that whoever changes the user's blocks need not say so.
  frame.menus().Bind(MenuId::kBlocks, [&frame, &menu] { RebuildSelfSelectMenu(frame, menu); });
}

}  // namespace

void BindBlockMenu(TMFrame& frame) {
  frame.hooks().creation.Add(CreationStage::kMenus, [&frame] { BuildBlockMenu(frame); });
  frame.menus().Bind(MenuId::kEditBlocks, [&frame] { EditUserBlocks(frame); });
}

}  // namespace vexa
