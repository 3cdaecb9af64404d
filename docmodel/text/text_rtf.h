// Selected text as a document in Rich Text Format, with fonts, sizes, colors, bold and italic.
//
//     PDTextSelectRTFContext rtf;
//     PDTextSelectCopyRTFBegin(&rtf, selection);
//     rtf.charSetName = "ansi";
//     rtf.fontInfoProc = ...;
//     PDTextSelectEnumText(selection, ...);      each run goes to PDTextSelectCopyRTFCollect
//     PDTextSelectCopyRTFCopy(&rtf);             rtf.text and rtf.length are the document
//     PDTextSelectCopyRTFEnd(&rtf);
//
// Texts and names come in the system's encoding. The document is plain ASCII: other characters are written
// by their Unicode values, so that they are right whichever character set it names.
#pragma once

#include "docmodel/text/text_select.h"

inline constexpr uint8_t kRTFItalic = 1, kRTFBold = 2;

// Asked either for the style of a font or for its name, of which it writes at most `size` bytes and returns
// how many. The font is null for runs that have none.
using PDTextSelectRTFFontInfoProc = int32_t (*)(PDFont* font, uint8_t* style, char* name, int32_t size);

struct PDTextSelectRTFContext {
    // Set by the client, after the beginning. Null: "ansi"; plain fonts with the names of the document.
    const char* charSetName;
    PDTextSelectRTFFontInfoProc fontInfoProc;

    char* text; // the body, and at last the whole document; without a zero byte
    int32_t capacity, length;

    // "para": of the text outside groups; "cur": of the last run.
    int32_t openGroups; // 1: the body ends with the brace of the last run's group
    RecLst* fonts;
    uint16_t paraFont, curFont;
    RecLst* colors;
    uint16_t paraColor, curColor;
    int32_t paraSize, curSize; // in half points
    uint8_t paraStyle, curStyle;
    PDDoc* doc;
};

VELX_API void PDTextSelectCopyRTFBegin(PDTextSelectRTFContext* context, PDTextSelect* selection);
// False: there is no room for the run. What was collected before can still be copied.
VELX_API RTBool PDTextSelectCopyRTFCollect(PDTextSelectRTFContext* context, PDFont* font, Fixed size,
                                           const PDStyleColor* color, const char* text, int32_t length);
VELX_API PDTextSelectRTFContext* PDTextSelectCopyRTFCopy(PDTextSelectRTFContext* context);
VELX_API void PDTextSelectCopyRTFEnd(PDTextSelectRTFContext* context);
