// Converts selected text to Rich Text Format, with fonts, sizes, colors, bold and italic.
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

// A callback that describes a font. If `style` is not null, it must store kRTFBold and kRTFItalic there, if
// they apply. If `name` is not null, it must write the name there, at most `size` bytes, and return the
// number of bytes. `font` is null for text without a font.
using PDTextSelectRTFFontInfoProc = int32_t (*)(PDFont* font, uint8_t* style, char* name, int32_t size);

struct PDTextSelectRTFContext {
    // The client can set these two fields after PDTextSelectCopyRTFBegin. If `charSetName` is null, the
    // character set is "ansi". If `fontInfoProc` is null, no font is bold or italic, and the fonts keep their
    // names in the document.
    const char* charSetName;
    PDTextSelectRTFFontInfoProc fontInfoProc;

    // The text that was collected so far, as RTF. PDTextSelectCopyRTFCopy replaces it by the complete RTF
    // document. There is no zero byte at the end.
    char* text;
    int32_t capacity, length;

    // Fields that begin with "para" describe the text outside of RTF groups, and fields that begin with "cur"
    // the last run.
    int32_t openGroups; // 1 if the text ends with the brace of a group
    RecLst* fonts;
    uint16_t paraFont, curFont;
    RecLst* colors;
    uint16_t paraColor, curColor;
    int32_t paraSize, curSize; // in half points
    uint8_t paraStyle, curStyle;
    PDDoc* doc;
};

VELX_API void PDTextSelectCopyRTFBegin(PDTextSelectRTFContext* context, PDTextSelect* selection);
// Adds a run of text to the document in `context`. Returns false if there is no room for it. The text that
// was collected before can still be copied.
VELX_API RTBool PDTextSelectCopyRTFCollect(PDTextSelectRTFContext* context, PDFont* font, Fixed size,
                                           const PDStyleColor* color, const char* text, int32_t length);
VELX_API PDTextSelectRTFContext* PDTextSelectCopyRTFCopy(PDTextSelectRTFContext* context);
VELX_API void PDTextSelectCopyRTFEnd(PDTextSelectRTFContext* context);
