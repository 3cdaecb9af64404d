// The appearance server: a table of small items, such as the close box of a note, that the viewer draws
// inside its views. The server locates and draws them.
//
// The default server has only the items atom::CloseBox and atom::AnnotResizeBox. The viewer also asks for
// atom::SplitterBar and atom::DragButton, and uses rectangles of its own if the server does not have them.
#pragma once

#include "viewer/base/types.h"

// An item of an appearance server, such as a close box. `locate` and `draw` are called with the server's copy
// of this record.
struct UIAppearItem {
    RTAtom id = kNoAtom;
    void (*locate)(const UIAppearItem* item, UICanvas* canvas, UIRect32* rect) = nullptr;
    void (*draw)(const UIAppearItem* item, UICanvas* canvas, int16_t state) = nullptr;
};

struct UIAppearItemTable;

struct UIAppearServDef {
    const char* name = nullptr;
    UIAppearItemTable* items = nullptr; // null unless the server is running
    RTBool (*start)(UIAppearServDef* server) = nullptr;
    void (*destroy)(UIAppearServDef* server) = nullptr;
    void (*reserved)() = nullptr;
    RTBool (*populate)(UIAppearServDef* server) = nullptr; // registers the server's items
    void (*afterDestroy)(UIAppearServDef* server) = nullptr;
    RTBool (*registerItem)(UIAppearServDef* server, const UIAppearItem* item) = nullptr;
    void (*unregisterItem)(UIAppearServDef* server, RTAtom id) = nullptr;
    RTBool (*locateItem)(UIAppearServDef* server, RTAtom id, UICanvas* canvas, UIRect32* rect) = nullptr;
    RTBool (*drawItem)(UIAppearServDef* server, RTAtom id, UICanvas* canvas, int16_t state) = nullptr;
};

// The procedures of the default appearance server, which other servers may use, too. UIAppearServDefItemReg
// replaces an earlier item with the same id.
VELX_API RTBool UIAppearServDefInit(UIAppearServDef* server);
VELX_API void UIAppearServDefDestroy(UIAppearServDef* server);
VELX_API RTBool UIAppearServDefItemReg(UIAppearServDef* server, const UIAppearItem* item);
VELX_API void UIAppearServDefItemUnreg(UIAppearServDef* server, RTAtom id);
VELX_API RTBool UIAppearServDefItemLoc(UIAppearServDef* server, RTAtom id, UICanvas* canvas, UIRect32* rect);
VELX_API RTBool UIAppearServDefItemDraw(UIAppearServDef* server, RTAtom id, UICanvas* canvas, int16_t state);

// These functions start the current appearance server, and let it locate or draw an item. If the server does
// not have the item `id`, they return false, and `rect` is unchanged.
VELX_API void UIAppearServStart();
VELX_API RTBool UIAppearServItemLoc(RTAtom id, UICanvas* canvas, UIRect32* rect);
VELX_API RTBool UIAppearServItemDraw(RTAtom id, UICanvas* canvas, int16_t state);
