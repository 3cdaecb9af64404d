// Functions for sample shapes, which the library exports, but nothing in the system uses.
#include "platform/control/api.h"

// The functions below find `methods` at the start of the caller's storage. Each table has one
// entry, which computes the area.
struct Area {
    double (*const* methods)(const Area*);
    double first, second;
};
using AreaMethod = double (*)(const Area*);

VELX_API double getAreaArea(const Area*) { return -1.0; }
VELX_API double getTriangleArea(const Area* area) { return area->first * area->second / 2; }
VELX_API double getRectangleArea(const Area* area) { return area->first * area->second; }

VELX_API void getAreaDimensions(const Area* area, double* first, double* second) {
    *first = area->first, *second = area->second;
}

// Declared before the definition, because a const array would otherwise be local to this file and
// could not be exported.
VELX_API const AreaMethod __vft4area[], __vft8triangle4area[], __vft9rectangle4area[];
const AreaMethod __vft4area[] = {getAreaArea}, __vft8triangle4area[] = {getTriangleArea},
                 __vft9rectangle4area[] = {getRectangleArea};

VELX_API int countArea, countTriangle, countRectangle;
int countArea, countTriangle, countRectangle;

// Sets only the table and raises the counter of its own shape. The caller provides the storage and
// has to fill in `first` and `second`.
VELX_API void createArea(Area* area) { area->methods = __vft4area, countArea++; }
VELX_API void createTriangle(Area* area) { area->methods = __vft8triangle4area, countTriangle++; }
VELX_API void createRectangle(Area* area) { area->methods = __vft9rectangle4area, countRectangle++; }
