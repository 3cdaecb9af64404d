// The default appearance server and its two items, the close box and the resize box of a note.
#include "viewer/view/appearance.h"

#include "support/atom.h"
#include "viewer/base/geometry.h"
#include "viewer/base/system.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view.h"

#include <utility>
#include <vector>

using namespace viewer;

// Items are stored by value. A server whose `items` is null has no table: lookups find nothing and
// registration fails.
struct UIAppearItemTable : std::vector<UIAppearItem> {};

// The result points into the table, so it must not be kept across a registration or removal, which
// can move the items.
static UIAppearItem* FindItem(UIAppearServDef* server, RTAtom id) {
    if (!server->items) return nullptr;
    const auto found = std::ranges::find(*server->items, id, &UIAppearItem::id);
    return found == server->items->end() ? nullptr : &*found;
}

RTBool UIAppearServDefInit(UIAppearServDef* server) {
    // The new table has to be in place before `populate` runs, because registration needs it.
    // Starting a server again discards all items registered so far.
    delete std::exchange(server->items, new UIAppearItemTable);
    if (server->populate) server->populate(server);
    return true;
}

void UIAppearServDefDestroy(UIAppearServDef* server) {
    // The pointer is cleared before `afterDestroy` is called, so that procedure sees a server
    // without items.
    delete std::exchange(server->items, nullptr);
    if (server->afterDestroy) server->afterDestroy(server);
}

RTBool UIAppearServDefItemReg(UIAppearServDef* server, const UIAppearItem* item) {
    if (!server->items) return false;
    // An id occurs at most once: a second registration overwrites the first in place. As the
    // record is copied, the caller's own can be a local variable.
    if (UIAppearItem* old = FindItem(server, item->id))
        *old = *item;
    else
        server->items->push_back(*item);
    return true;
}

void UIAppearServDefItemUnreg(UIAppearServDef* server, RTAtom id) {
    if (server->items)
        std::erase_if(*server->items, [id](const UIAppearItem& item) { return item.id == id; });
}

RTBool UIAppearServDefItemLoc(UIAppearServDef* server, RTAtom id, UICanvas* canvas, UIRect32* rect) {
    const UIAppearItem* item = FindItem(server, id);
    if (item && item->locate) item->locate(item, canvas, rect);
    // Tells whether the item is registered, not whether `rect` was written. An item without
    // `locate` gives true and leaves `rect` alone. Drawing follows the same rule.
    return item != nullptr;
}

RTBool UIAppearServDefItemDraw(UIAppearServDef* server, RTAtom id, UICanvas* canvas, int16_t state) {
    const UIAppearItem* item = FindItem(server, id);
    if (item && item->draw) item->draw(item, canvas, state);
    return item != nullptr;
}

constexpr int32_t kBoxSize = 15;

static void LocateCloseBox(const UIAppearItem*, UICanvas*, UIRect32* rect) {
    *rect = {0, 0, kBoxSize, kBoxSize};
}

static void DrawCloseBox(const UIAppearItem* item, UICanvas* canvas, int16_t) {
    // These are fixed coordinates, which fit because the close box lies at the origin. In the box
    // of 15 pixels they leave 3 at the left and right and 6 above and below. If the box moves, the
    // bar must move too.
    constexpr UIRect32 kBar = {3, 6, 12, 9};
    UIRect32 box;
    item->locate(item, canvas, &box);
    FillRect(canvas, box, kColorFace);
    FrameRect(canvas, box, kColorFrame);
    SetGray(canvas, kFixedOne);
    UICanvasFillRect(canvas, &kBar);
    SetGray(canvas, 0);
    UICanvasFrameRect(canvas, &kBar);
}

static void LocateResizeBox(const UIAppearItem*, UICanvas* canvas, UIRect32* rect) {
    // In a client area of 200 by 100 at the origin, the box is {185, 85, 199, 99}. It is 14 pixels
    // wide and leaves one free at the right and bottom.
    const UIRect32 client = ClientRect(UICanvasGetView(canvas));
    *rect = {client.right - kBoxSize, client.bottom - kBoxSize, client.right - 1, client.bottom - 1};
}

static void DrawResizeBox(const UIAppearItem* item, UICanvas* canvas, int16_t) {
    UIRect32 box;
    item->locate(item, canvas, &box);
    // The inner square shares the top left corner of the box and is 8 pixels wide.
    const UIRect32 smaller = Inset(box, 0, 0, 6, 6);
    FillRect(canvas, box, kColorFace);
    SetGray(canvas, 0);
    UICanvasFrameRect(canvas, &box);
    UICanvasFrameRect(canvas, &smaller);
}

static RTBool Populate(UIAppearServDef* server) {
    const UIAppearItem closeBox = {atom::CloseBox, LocateCloseBox, DrawCloseBox};
    const UIAppearItem resizeBox = {atom::AnnotResizeBox, LocateResizeBox, DrawResizeBox};
    // Registers through the server's own pointer, so a replaced `registerItem` also receives the
    // built-in items. If the first registration fails, the second is not tried.
    return server->registerItem(server, &closeBox) && server->registerItem(server, &resizeBox);
}

static UIAppearServDef currentServer = {
    .name = "DefaultAppearanceServer",
    .start = UIAppearServDefInit,
    .destroy = UIAppearServDefDestroy,
    .populate = Populate,
    .registerItem = UIAppearServDefItemReg,
    .unregisterItem = UIAppearServDefItemUnreg,
    .locateItem = UIAppearServDefItemLoc,
    .drawItem = UIAppearServDefItemDraw,
};

// Must run before items are registered, located or drawn, since it creates the table.
void UIAppearServStart() { currentServer.start(&currentServer); }

RTBool UIAppearServItemLoc(RTAtom id, UICanvas* canvas, UIRect32* rect) {
    return currentServer.locateItem(&currentServer, id, canvas, rect);
}

RTBool UIAppearServItemDraw(RTAtom id, UICanvas* canvas, int16_t state) {
    return currentServer.drawItem(&currentServer, id, canvas, state);
}
