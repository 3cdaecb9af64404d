// Bitmap sections: a part of a page that is drawn off screen, slice by slice, and then put on the
// screen at once. That is how a late-arriving image or font appears without flicker.
//
//     section = PDBitmapSectionCreateFromContent(content, &pageToDevice, &box, &area, zoom, 0, nullptr, 0);
//     while (!PDBitmapSectionUpdate(section, 12, -1, nullptr, nullptr)) DoOtherThings();
//     PDBitmapSectionDrawToPort(section, port, x, y);
//     PDBitmapSectionDestroy(section);
//
// The bitmaps are made by the page cache's procedures, so that has to be started, though it may be
// off. The content stays the caller's, who runs it for nothing else between two updates.
#pragma once

#include "docmodel/drawing/page_contents.h"

struct PDBitmapSection;

// The matrix leads from user space to the device, on which the section covers the box. The area, in
// user space, is all that has to be drawn; null: everything.
VELX_API PDBitmapSection* PDBitmapSectionCreateFromContent(PDContent* content, const FixedMatrix* matrix,
                                                           const Rect16* box, const FixedRect* area,
                                                           Fixed zoom, RTWord device, PDPollProc cancel,
                                                           RTWord cancelData);
VELX_API void PDBitmapSectionDestroy(PDBitmapSection* section); // null is ignored

// Continues drawing, as PDContentDrawForXObject does, and returns whether it has finished. An XObject that
// was reached but not drawn to its end makes the next call start over. A caller that asks for `reached` is
// not kept waiting for data of the file.
VELX_API RTBool PDBitmapSectionUpdate(PDBitmapSection* section, int32_t budget, int32_t xobject,
                                      RTBool* reached, RTBool* drawn);

// Onto its box in the port's user space, moved by x and y.
VELX_API void PDBitmapSectionDrawToPort(PDBitmapSection* section, DRWPort* port, Fixed x, Fixed y);
