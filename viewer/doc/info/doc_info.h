// The commands that show information about a document, the data that they collect for their dialogs,
// and the progress monitor that long operations on a document use.
#pragma once

#include "viewer/base/types.h"

struct PDFont;
struct RTPath;
struct RTProgressMonitor;

// Texts are in the host's encoding and never null. They last as long as the dialog.
struct UIDocInfoRecord {
    RTPath* path; // of the file system of the document's file
    const char *title, *subject, *author, *keywords;
    const char *creator, *producer;
    const char *creationDate, *modDate;
    int32_t fileSize;
    RTBool optimized;
};

// A line for each font, of five columns with tabs between them: name, type, encoding, the font that is
// drawn for it, and that one's type.
struct UIDocFontInfoList {
    char fileName[257];
    int32_t capacity;
    char** entries; // a null ends them; there always is one
    // Adds the fonts of every page, and returns whether all pages could be read. Moves `entries`.
    RTBool (*enumAllFonts)(UIDocFontInfoList* list);
    RTBool allFontsEnumerated;
};

VELX_API void UIDocDoDocInfo(UIDoc* doc);
VELX_API void UIDocDoFontsInfo(UIDoc* doc);
VELX_API int16_t UIDocDoSecurityInfo(UIDoc* doc); // returns the dialog's result
VELX_API void UIDocDoThreadProperties(UIDoc* doc, LumObj thread);

// For the list that UIDocDoFontsInfo hands to its dialog.
VELX_API RTBool UIDocEnumAllFonts(UIDocFontInfoList* list);
VELX_API RTBool enumFontFunc(PDFont* font, void* nothing, RTWord list);
VELX_API RTBool UIDocAreAllFontsEnumed(UIDoc* doc);
VELX_API void UIDocSetAllFontsEnumed(UIDoc* doc, RTBool all);

// Shows a bar in the status row of the document's page view.
VELX_API const RTProgressMonitor* UIDocGetProgressMonitor(UIDoc* doc, RTWord* clientData);
