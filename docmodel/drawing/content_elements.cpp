// Finds the positions of the XObjects and of the text in a content stream.
#include "docmodel/drawing/content_record.h"
#include "docmodel/records.h"
#include "fonts/pdfont.h"

// Calls work(kind, element) for each element of the contents, until it returns false.
template <class Work> static void ForElements(PDContent* content, Work work) {
    // The machine takes a plain procedure and one word of data, so `work` travels as an address.
    // It is a parameter of this function and thus lives until the run has returned.
    const PDElementProc call = [](PDContentMachine*, PDElementKind kind, int32_t element, const Fixed*,
                                  RTWord data) -> RTBool {
        return (*reinterpret_cast<Work*>(data))(kind, element);
    };
    // Without a port nothing is drawn, and the default budget of 0 makes the run start at the
    // first element each time.
    PDContentRunWith(content, {.machineFlags = kRunKeepList | kRunNoImageCache,
                               .element = call,
                               .procData = reinterpret_cast<RTWord>(&work)});
}

static FixedRect BoxOf(const Rect16& box) {
    FixedRect result;
    Rect16ToFixedRect(&box, &result);
    return result;
}

int32_t PDContentGetNumXObjects(PDContent* content) {
    // The count is known once the contents are compiled, so an empty run is needed just for new or
    // changed contents.
    if (content->isOutdated || !PDContentMachineGetStatus(content->machine).compiled)
        PDContentRunWith(content, {});
    return PDContentMachineGetStatus(content->machine).xobjects;
}

// Calls work(box) for each XObject in the contents, until it returns false.
template <class Work> static void ForXObjects(PDContent* content, Work work) {
    ForElements(content, [&](PDElementKind kind, int32_t element) {
        return kind != kElementXObject ||
               work(BoxOf(PDContentMachineGetGState(content->machine, element)->box));
    });
}

// The count returned for null can exceed the number of boxes written later, since an XObject
// missing from the resources is counted but has no box. An array of that size is therefore large
// enough.
int32_t PDContentGetXObjectRects(PDContent* content, FixedRect* boxes) {
    if (!boxes) return PDContentGetNumXObjects(content);
    int32_t count = 0;
    ForXObjects(content, [&](const FixedRect& box) {
        boxes[count++] = box;
        return true;
    });
    return count;
}

void PDContentGetXObjectRect(PDContent* content, int32_t n, FixedRect* result) {
    *result = {};
    ForXObjects(content, [&](const FixedRect& box) {
        // Counts down to the wanted box. With n = 1, the first box makes n 0 and the second is
        // taken. If there are too few boxes, the result stays empty; a negative n gives the first
        // one.
        if (n-- > 0) return true;
        *result = box;
        return false;
    });
}

int32_t PDContentGetTextRectsForFont(PDContent* content, FixedRect* boxes, PDFont* font) {
    int32_t count = 0;
    PDDocFonts* fonts = content->page->doc->fonts;
    ForElements(content, [&](PDElementKind kind, int32_t element) {
        // Must come before the cast below, which relies on the element being text.
        if (kind != kElementString && kind != kElementArray) return true;
        const uint16_t index = PDContentMachineGetState(content->machine).fontIndex;
        // `kNoFont` is no index into the document's fonts, so it is ruled out before the lookup.
        if (index == kNoFont || PDDocFontsGet(fonts, index) != font) return true;
        const auto* text =
            static_cast<PDTextShowRec*>(PDContentMachineGetTextState(content->machine, element));
        // Null just counts, so a caller can ask for the number first and then pass an array of
        // that size.
        if (boxes) boxes[count] = BoxOf(text->box);
        count++;
        return true;
    });
    return count;
}
