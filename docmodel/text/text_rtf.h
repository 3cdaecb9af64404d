// Converts selected text to Rich Text Format, with its fonts, sizes, colors and styles.
//
//     PDTextSelectRTFContext rtf;
//     PDTextSelectCopyRTFBegin(&rtf, selection);
//     rtf.charSetName = "ansi";
//     rtf.fontInfoProc = ...;
//     PDTextSelectEnumText(selection, ...);      each run goes to PDTextSelectCopyRTFCollect
//     PDTextSelectCopyRTFCopy(&rtf);             rtf.text and rtf.length are the document
//     PDTextSelectCopyRTFEnd(&rtf);
//
// Texts and names are in the system's encoding. The document is plain ASCII, with the Unicode values of other
// characters.
#pragma once

#include "docmodel/text/text_select.h"

inline constexpr uint8_t kRTFItalic = 1, kRTFBold = 2;

// A callback that describes a font. It must store kRTFBold and kRTFItalic in `style`, if they apply, write at
// most `size` bytes of the font's name to `name`, and return their number. `style` and `name` may be null.
// `font` is null for text without a font.
using PDTextSelectRTFFontInfoProc = int32_t (*)(PDFont* font, uint8_t* style, char* name, int32_t size);

struct PDTextSelectRTFContext {
    // The client can set these two fields after PDTextSelectCopyRTFBegin. Without them, the character set is
    // "ansi", no font is bold or italic, and the fonts have the same names as in the PDF document.
    const char* charSetName;
    PDTextSelectRTFFontInfoProc fontInfoProc;

    // The RTF text so far, without a zero byte at the end. PDTextSelectCopyRTFCopy replaces it by the
    // complete RTF document.
    char* text;
    int32_t capacity, length;

    // The fields that begin with "para" describe the text outside of RTF groups, which has the font, size and
    // color of the first run. The fields that begin with "cur" describe the last run that was added.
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
// Adds a run of text to the document in `context`. Returns false if there is not enough memory, or if the
// document has too many fonts or colors.
VELX_API RTBool PDTextSelectCopyRTFCollect(PDTextSelectRTFContext* context, PDFont* font, Fixed size,
                                           const PDStyleColor* color, const char* text, int32_t length);
VELX_API PDTextSelectRTFContext* PDTextSelectCopyRTFCopy(PDTextSelectRTFContext* context);
VELX_API void PDTextSelectCopyRTFEnd(PDTextSelectRTFContext* context);
