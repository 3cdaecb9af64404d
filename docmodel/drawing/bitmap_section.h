// Bitmap sections: parts of pages that are drawn off screen in slices, and then shown at once. So an image or
// font that arrives late causes no flicker.
//
//     section = PDBitmapSectionCreateFromContent(content, &pageToDevice, &box, &area, zoom, 0, nullptr, 0);
//     while (!PDBitmapSectionUpdate(section, 12, -1, nullptr, nullptr)) DoOtherThings();
//     PDBitmapSectionDrawToPort(section, port, x, y);
//     PDBitmapSectionDestroy(section);
//
// The page cache (page_cache.h) must have been started, because it creates the bitmaps. The caller must keep
// `content`, and not run it for another purpose between two updates.
#pragma once

#include "docmodel/drawing/page_contents.h"

struct PDBitmapSection;

// Creates a bitmap section for the rectangle `box`, which is in device coordinates. `matrix` maps the page's
// user space to these coordinates. Only `area`, in user space, has to be drawn, or everything if it is null.
VELX_API PDBitmapSection* PDBitmapSectionCreateFromContent(PDContent* content, const FixedMatrix* matrix,
                                                           const Rect16* box, const FixedRect* area,
                                                           Fixed zoom, RTWord device, PDPollProc cancel,
                                                           RTWord cancelData);
VELX_API void PDBitmapSectionDestroy(PDBitmapSection* section); // null is ignored

// Continues to draw for about `budget` milliseconds, and returns whether everything has been drawn. If
// `budget` is 0, starts over and has no time limit. Waits for missing data of the file only if `budget` is 0
// and `reached` is null.
//
// If `xobject` is not -1, leaves out the XObjects after this index. For a file from a server, `reached` and
// `drawn` tell whether the XObject with this index was reached and completely drawn. For other files, they
// are false. Both may be null.
VELX_API RTBool PDBitmapSectionUpdate(PDBitmapSection* section, int32_t budget, int32_t xobject,
                                      RTBool* reached, RTBool* drawn);

// Draws a bitmap section onto `port`. The section was created with device coordinates. Their origin is placed
// at the point (`x`, `y`) of the port's user space.
VELX_API void PDBitmapSectionDrawToPort(PDBitmapSection* section, DRWPort* port, Fixed x, Fixed y);
