// Bitmap sections: a part of a page that is drawn off screen, slice by slice, and then put on the
// screen at once. That is how a late-arriving image or font appears without flicker.
//
//     section = PDBitmapSectionCreateFromContent(content, &pageToDevice, &box, &area, zoom, 0, nullptr, 0);
//     while (!PDBitmapSectionUpdate(section, 12, -1, nullptr, nullptr)) DoOtherThings();
//     PDBitmapSectionDrawToPort(section, port, x, y);
//     PDBitmapSectionDestroy(section);
//
// The page cache (page_cache.h) must have been started, because its procedures create the bitmaps. It may be
// switched off, though. `content` still belongs to the caller, who must not run it for another purpose
// between two updates.
#pragma once

#include "docmodel/drawing/page_contents.h"

struct PDBitmapSection;

// Creates a bitmap section: an off-screen bitmap of the part `box` of the device. `matrix` maps the page's
// user space to the device. Only `area`, in user space, has to be drawn; if it is null, everything is drawn.
VELX_API PDBitmapSection* PDBitmapSectionCreateFromContent(PDContent* content, const FixedMatrix* matrix,
                                                           const Rect16* box, const FixedRect* area,
                                                           Fixed zoom, RTWord device, PDPollProc cancel,
                                                           RTWord cancelData);
VELX_API void PDBitmapSectionDestroy(PDBitmapSection* section); // null is ignored

// Continues to draw a bitmap section for about `budget` milliseconds, and returns whether everything has been
// drawn. If `budget` is 0, the call starts over and has no time limit. XObjects after the one with the index
// `xobject` are left out (-1: none). If the file comes from a server, `reached` and `drawn`, which may be
// null, tell whether that XObject was reached, and whether it was drawn completely. If the call returns true,
// but the XObject was not drawn completely, the next call starts over. The call waits for data of a file that
// is still arriving only if `budget` is 0 and `reached` is null.
VELX_API RTBool PDBitmapSectionUpdate(PDBitmapSection* section, int32_t budget, int32_t xobject,
                                      RTBool* reached, RTBool* drawn);

// Draws a bitmap section onto `port`. The section is a part of a device. It is drawn so that the origin of
// this device is at the point (`x`, `y`) of the port's user space.
VELX_API void PDBitmapSectionDrawToPort(PDBitmapSection* section, DRWPort* port, Fixed x, Fixed y);
