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

// Continues to draw the section for about `budget` milliseconds. Returns whether the drawing has reached the
// end of the page's contents. If `budget` is 0, starts over and has no time limit.
//
// `xobject` is the index of the last XObject to be drawn, or -1 to draw all of them. The first XObject in the
// contents has the index 0.
//
// `reached` receives whether the XObject `xobject` was reached, and `drawn` whether it was drawn completely.
// The XObject can be incomplete although the function returns true, because some of its data has not arrived
// yet, or because drawing an image took too long. In this case, call the function again later. If `xobject`
// is -1, or if the file does not come from a server, both are set to false. Pass either both pointers, or
// null for both.
//
// The function does not wait for data of the file that has not arrived yet, unless `budget` is 0 and
// `reached` is null.
VELX_API RTBool PDBitmapSectionUpdate(PDBitmapSection* section, int32_t budget, int32_t xobject,
                                      RTBool* reached, RTBool* drawn);

// Draws a bitmap section onto `port`. The section was created with device coordinates. Their origin is placed
// at the point (`x`, `y`) of the port's user space.
VELX_API void PDBitmapSectionDrawToPort(PDBitmapSection* section, DRWPort* port, Fixed x, Fixed y);
