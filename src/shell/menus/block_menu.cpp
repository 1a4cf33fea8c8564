// The items hold identities, as a reload may give a block another id.
#include "marketdata/user_market/block_menu.h"

#include "core/text.h"
#include "marketdata/block/block_group.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/frame_hooks.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "views/user_blocks.h"
#include "views/view_host.h"

namespace vexa {
namespace {

// The object name under which the rebuilt submenu is found again at the next opening.
constexpr char kOwnBlocksName[] = "OwnBlocks";

// The identity is copied into both handlers, as the entries it comes from are gone once the menu
// is built. A block that has vanished by the time of the click is ignored.
void AddBlockItem(ViewNavigator& navigator, TMenuItem& menu, const QString& name,
                  const Gbk& identity) {
  TMenuItem& item = menu.Add(DoubleAmpersands(name), [&navigator, identity] {
    const BLOCK* block = Blocks().FindBlockByIdentity(identity);
    if (block) navigator.ShowBlock(block->id);
  });
  // The tree also names blocks that come and go, such as those of a bond future's months.
  QObject::connect(&menu, &TMenuItem::OnClick, &item, [&item, identity] {
    // Runs when the parent menu opens. The item is the connection's context, so deleting the item
    // also ends the connection; otherwise a rebuilt submenu would leave handlers pointing at dead
    // items.
    item.SetEnabled(Blocks().FindBlockByIdentity(identity) != nullptr);
  });
}

void AddBlockItem(ViewNavigator& navigator, TMenuItem& menu, const BLOCK& block) {
  AddBlockItem(navigator, menu, block.name.ToQString(), block.identity.view());
}

// Looks only at the last item, so it must follow directly on the filling of a submenu just added.
// The menu must not be empty, as back() needs an element.
void DropLastIfEmpty(TMenuItem& menu) {
  if (menu.Items().back()->Count() == 0) menu.Delete(menu.Count() - 1);
}

void AddTree(ViewNavigator& navigator, TMenuItem& menu,
             const std::vector<BlockMenuEntry>& entries) {
  for (const BlockMenuEntry& entry : entries) {
    switch (entry.kind) {
      case BlockMenuEntry::Kind::kSubmenu:
        // The children are added before the check for emptiness, so the pruning works from the
        // inside out: a submenu whose only child is an empty submenu loses that child first and is
        // then dropped itself.
        AddTree(navigator, menu.Add(DoubleAmpersands(entry.caption)), entry.children);
        DropLastIfEmpty(menu);
        break;
      case BlockMenuEntry::Kind::kSeparator:
        menu.AddSeparator();
        break;
      case BlockMenuEntry::Kind::kBlock:
        AddBlockItem(navigator, menu, entry.caption, entry.identity);
        break;
    }
  }
}

void AddSystemBlocks(ViewNavigator& navigator, TMenuItem& menu) {
  for (const BlockTypeInfo& type : Blocks().BlockTypeTable()) {
    if (type.kind != BlockTypeKind::kSystem) continue;
    TMenuItem& submenu = menu.Add(DoubleAmpersands(type.name.ToQString()));
    for (const BlockId id : type.blocks) {
      // An id in the type's list for which no block is found is passed over.
      if (const BLOCK* block = Blocks().FindBlockById(id)) AddBlockItem(navigator, submenu, *block);
    }
    DropLastIfEmpty(menu);
  }
}

void RebuildSelfSelectMenu(ViewNavigator& navigator, TMenuItem& menu) {
  // Without this each opening would add another submenu. At the first opening nothing is found,
  // and deleting null does nothing. The submenu is added after the fixed blocks, so it comes back
  // in the same last place.
  delete menu.findChild<TMenuItem*>(kOwnBlocksName);
  TMenuItem& submenu = menu.Add("自选板块").SetName(kOwnBlocksName);
  for (const BLOCK* block : UserBlocks()) AddBlockItem(navigator, submenu, *block);
  DropLastIfEmpty(menu);
}

void BuildBlockMenu(FrameMenus& menus, ViewNavigator& navigator) {
  TMenuItem& menu = menus.Item(MenuId::kBlocks);
  // The tree and the system blocks are built once, and only the user's own blocks are rebuilt
  // later.
  AddTree(navigator, menu, CBlockTreeMgr::FillTree());
  menu.AddSeparator();
  AddSystemBlocks(navigator, menu);
  // At every opening, so that whoever changes the user's blocks need not say so.
  menus.Bind(MenuId::kBlocks, [&navigator, &menu] { RebuildSelfSelectMenu(navigator, menu); });
}

}  // namespace

void BindBlockMenu(FrameMenus& menus, FrameHooks& hooks, ViewHost& host, ViewNavigator& navigator) {
  // The stage runs after this function has returned, so the menus and the navigator, captured by
  // reference, must live until then.
  hooks.creation.Add(CreationStage::kMenus, [&] { BuildBlockMenu(menus, navigator); });
  menus.Bind(MenuId::kEditBlocks, [&] { host.EditUserBlocks(); });
}

}  // namespace vexa
