// The commands that show information about a document, the data of their dialogs, and the progress monitor
// for long operations.
#pragma once

#include "viewer/base/types.h"

#include <string>
#include <unordered_set>

struct PDFont;
struct RTPath;
struct RTProgressMonitor;

// The data for the dialog about a document. The texts are in the system's encoding, never null, and valid as
// long as the dialog is open.
struct UIDocInfoRecord {
    RTPath* path; // in the file system of the document's file
    const char *title, *subject, *author, *keywords;
    const char *creator, *producer;
    const char *creationDate, *modDate;
    int32_t fileSize;
    RTBool optimized;
};

// The data for the dialog about fonts. Each entry has five columns, separated by tabs: the name, type and
// encoding of a font, and the name and type of the font that is drawn for it. If the font is embedded in the
// document, the fourth column says so instead of giving a name.
struct UIDocFontInfoList {
    char fileName[257];
    int32_t capacity;
    char** entries; // the last entry is null
    // Adds the fonts of all pages to the list, except for Type 3 fonts, and returns whether all pages could
    // be read. This can change the address in `entries`.
    RTBool (*enumAllFonts)(UIDocFontInfoList* list);
    RTBool allFontsEnumerated;
    std::unordered_set<std::string>* lines; // the texts of all entries
};

VELX_API void UIDocDoDocInfo(UIDoc* doc);
VELX_API void UIDocDoFontsInfo(UIDoc* doc);
VELX_API int16_t UIDocDoSecurityInfo(UIDoc* doc); // returns the dialog's result
VELX_API void UIDocDoThreadProperties(UIDoc* doc, LumObj thread);

VELX_API RTBool UIDocEnumAllFonts(UIDocFontInfoList* list);
VELX_API RTBool enumFontFunc(PDFont* font, void* nothing, RTWord list);
VELX_API RTBool UIDocAreAllFontsEnumed(UIDoc* doc);
VELX_API void UIDocSetAllFontsEnumed(UIDoc* doc, RTBool all);

// Returns a progress monitor that shows a bar in the status row of the document's page view.
VELX_API const RTProgressMonitor* UIDocGetProgressMonitor(UIDoc* doc, RTWord* clientData);

namespace viewer {

// Returns an entry of the information dictionary in the system's encoding. The text is cut to `most` bytes.
std::string InfoText(PDDoc* pdDoc, const char* key, int32_t most);

} // namespace viewer
