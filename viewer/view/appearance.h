// The appearance server: where the small items that the viewer draws itself lie in a view, and how
// they look.
//
// The items are atom::CloseBox and atom::AnnotResizeBox, which the default server has, and
// atom::SplitterBar and atom::DragButton, which it has not. A view whose item is not found draws its own
// picture.
#pragma once

#include "viewer/base/types.h"

// The procedures are handed the server's own copy of the record.
struct UIAppearItem {
    RTAtom id = kNoAtom;
    void (*locate)(const UIAppearItem* item, UICanvas* canvas, UIRect32* rect) = nullptr;
    void (*draw)(const UIAppearItem* item, UICanvas* canvas, int16_t state) = nullptr;
};

struct UIAppearItemTable;

struct UIAppearServDef {
    const char* name = nullptr;
    UIAppearItemTable* items = nullptr; // null until it is started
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

// The procedures of the default server, which any other may use. A later item replaces one of the same id.
VELX_API RTBool UIAppearServDefInit(UIAppearServDef* server);
VELX_API void UIAppearServDefDestroy(UIAppearServDef* server);
VELX_API RTBool UIAppearServDefItemReg(UIAppearServDef* server, const UIAppearItem* item);
VELX_API void UIAppearServDefItemUnreg(UIAppearServDef* server, RTAtom id);
VELX_API RTBool UIAppearServDefItemLoc(UIAppearServDef* server, RTAtom id, UICanvas* canvas, UIRect32* rect);
VELX_API RTBool UIAppearServDefItemDraw(UIAppearServDef* server, RTAtom id, UICanvas* canvas, int16_t state);

// The current server. False: it has no such item, and the rectangle is left alone.
VELX_API void UIAppearServStart();
VELX_API RTBool UIAppearServItemLoc(RTAtom id, UICanvas* canvas, UIRect32* rect);
VELX_API RTBool UIAppearServItemDraw(RTAtom id, UICanvas* canvas, int16_t state);
