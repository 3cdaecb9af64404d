// The appearance server: a table of small items, such as the close box of a note, that the viewer draws
// inside its views. The server knows where in its view each item is, and how it is drawn.
//
// The default server has the items atom::CloseBox and atom::AnnotResizeBox. The viewer also asks for the
// rectangles of atom::SplitterBar and atom::DragButton. The default server does not have these items, and the
// viewer then uses rectangles of its own.
#pragma once

#include "viewer/base/types.h"

// A small part of a view, such as a close box, that an appearance server can locate and draw. `locate` and
// `draw` are called with the server's copy of this record.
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

// The procedures of the default appearance server, which locates and draws small parts of views, such as the
// close box of a note. Each of these parts is an item with an id. Other appearance servers may use the
// procedures, too. UIAppearServDefItemReg replaces an earlier item with the same id.
VELX_API RTBool UIAppearServDefInit(UIAppearServDef* server);
VELX_API void UIAppearServDefDestroy(UIAppearServDef* server);
VELX_API RTBool UIAppearServDefItemReg(UIAppearServDef* server, const UIAppearItem* item);
VELX_API void UIAppearServDefItemUnreg(UIAppearServDef* server, RTAtom id);
VELX_API RTBool UIAppearServDefItemLoc(UIAppearServDef* server, RTAtom id, UICanvas* canvas, UIRect32* rect);
VELX_API RTBool UIAppearServDefItemDraw(UIAppearServDef* server, RTAtom id, UICanvas* canvas, int16_t state);

// These functions start the current appearance server, and let it locate or draw a small part of a view, such
// as the close box of a note. UIAppearServItemLoc and UIAppearServItemDraw return false if the server does
// not have the item `id`. `rect` is then left unchanged.
VELX_API void UIAppearServStart();
VELX_API RTBool UIAppearServItemLoc(RTAtom id, UICanvas* canvas, UIRect32* rect);
VELX_API RTBool UIAppearServItemDraw(RTAtom id, UICanvas* canvas, int16_t state);
