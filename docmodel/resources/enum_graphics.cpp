// Describes text, paths and inline images while they are enumerated.
#include "content/draw/image_record.h"
#include "content/draw/path_record.h"
#include "content/text/text_state.h"
#include "docmodel/resources/enum_records.h"

#include <algorithm>

namespace {

// Returns the machine's current state, not a copy saved with the element, so it fits the element
// only while its procedure runs. The range test admits text, paths and inline images, and turns
// away fonts, XObjects and glyph procedures, whose records have no machine.
const PDDrawState& StateOf(PDGraphic* graphic) {
    if (PDKindOf(graphic) > PDObjectKind::InlineImage || PDKindOf(graphic) < PDObjectKind::Text)
        Raise(kErrorNotAvailable);
    return PDContentMachineGetState(graphic->machine);
}

// The cast is unchecked: the caller must know which type of record lies at `offset`. TextOf and
// PathOf therefore check the kind of the element first.
template <class Record> Record* RecordAt(PDGraphic* graphic, int32_t offset) {
    return static_cast<Record*>(PDContentMachineGetTextState(graphic->machine, offset));
}

const PDTextShowRec& TextOf(PDText* text) {
    PDRequireKind(text, PDObjectKind::Text);
    return *RecordAt<PDTextShowRec>(text, text->element);
}

const PDPathRec& PathOf(PDPath* path) {
    PDRequireKind(path, PDObjectKind::Path);
    return *RecordAt<PDPathRec>(path, path->element);
}

// Unlike text and paths, the record of an image is found through PDContentMachineGetGState, so
// RecordAt does not work for it.
const PDImageRec& ImageOf(PDInlineImage* image) {
    PDRequireKind(image, PDObjectKind::InlineImage);
    return *static_cast<PDImageRec*>(PDContentMachineGetGState(image->machine, image->element));
}

// The font passes through PDHandOutFont, because PDFontEnumCharProcs would not accept it without
// the mark.
PDFont* FontOf(PDText* text) {
    PDRequireKind(text, PDObjectKind::Text);
    return PDHandOutFont(PDTextGetFont(text->machine), text->page);
}

void CopyOut(const PDBytes& bytes, void* buffer, int32_t size) {
    // Empty data is an error too, which is how a request for the color table of an image without
    // one fails. The comparison in 64 bits also rejects a negative `size`. Nothing is written
    // unless all bytes fit.
    if (bytes.empty() || int64_t(bytes.size()) > size) Raise(kErrorBadParameter);
    memcpy(buffer, bytes.data(), bytes.size());
}

} // namespace

// --- All elements --------------------------------------------------------------------------

void PDGraphicGetBBox(PDGraphic* graphic, FixedRect* box) {
    switch (PDKindOf(graphic)) {
    case PDObjectKind::Text: return Rect16ToFixedRect(&TextOf(graphic).box, box);
    case PDObjectKind::Path: return Rect16ToFixedRect(&PathOf(graphic).box, box);
    case PDObjectKind::InlineImage: return Rect16ToFixedRect(&ImageOf(graphic).box, box);
    // Other kinds get an empty box here and raise no error, unlike in StateOf. A null pointer
    // still raises one in PDKindOf.
    default: *box = emptyFixedRect;
    }
}

void PDGraphicGetCurrentMatrix(PDGraphic* graphic, FixedMatrix* matrix) {
    *matrix = StateOf(graphic).ctm.ToFixed();
}

void PDGraphicGetState(PDGraphic* graphic, PDGraphicStateRec* result, int32_t size) {
    // The room is checked before anything is written, since the whole record is cleared and filled
    // whatever the value of `size`.
    PDRequireRoom(result, size);
    const PDDrawState& state = StateOf(graphic);
    *result = {};
    result->ctm = state.ctm.ToFixed();
    std::ranges::copy(state.fillColor.components, result->fillColor);
    std::ranges::copy(state.strokeColor.components, result->strokeColor);
    result->fillSpace = state.fillFamily;
    result->strokeSpace = state.strokeFamily;
    result->flatness = state.flatness;
    result->lineCap = state.lineCap;
    result->dashPhase = state.dashPhase;
    result->dashCount = state.dashCount;
    // With 12 dashes, `dashCount` is 12 but only the first 10 are copied. With 3, the other 7
    // entries stay 0 from the clearing above. A client must limit its own loop to the size of the
    // array.
    std::copy_n(state.dashArray, std::min<size_t>(size_t(state.dashCount), std::size(result->dashes)),
                result->dashes);
    result->lineJoin = state.lineJoin;
    result->lineWidth = state.lineWidth;
    result->miterLimit = state.miterLimit;
}

// --- Text ----------------------------------------------------------------------------------

void PDTextGetState(PDText* text, PDTextStateRec* result, int32_t size) {
    // A record that ends just before `textMatrix` is the smallest one accepted.
    if (size < int32_t(offsetof(PDTextStateRec, textMatrix))) Raise(kErrorBadParameter);
    const PDDrawState& state = StateOf(text);
    // The record is built completely first, so that an error, such as a wrong kind in FontOf,
    // leaves the client's memory untouched. The leading has the opposite sign of the line advance:
    // an advance of -14 gives a leading of 14.
    const PDTextStateRec all = {.font = FontOf(text),
                                .charSpacing = state.charSpacing,
                                .wordSpacing = state.wordSpacing,
                                .horizontalScale = state.horizScale,
                                .leading = NearestFixed(-state.lineAdvance),
                                .rise = state.textRise,
                                .fontSize = state.fontSize,
                                .renderMode = state.renderMode,
                                .textMatrix = state.textLineMatrix.ToFixed()};
    // Copies no more than the client has room for. If `size` is larger than the record, the bytes
    // after it are left as they are.
    memcpy(static_cast<void*>(result), &all, std::min(size_t(size), sizeof all));
}

RTBool PDTextEnum(PDText* text, PDStringEnumProc procedure, RTWord clientData) {
    PDFont* font = FontOf(text);
    // Stays 0 for a single string, and for the strings of an array before its first number.
    Fixed adjustment = 0;
    const auto report = [&](int32_t offset) {
        int length;
        // The length is passed along because strings in a PDF may contain zero bytes.
        const uint8_t* bytes = text->machine->segment->String(uint16_t(offset), &length);
        return procedure(font, reinterpret_cast<const char*>(bytes), length, adjustment, clientData);
    };
    // For a single string, `body` is the offset of the string itself. For an array, it is the
    // offset of the record with the operands.
    const uint16_t body = TextOf(text).body;
    if (text->elementKind == kElementString) return report(body);

    for (const PDOperand& part : RecordAt<PDArrayRec>(text, body)->Elements()) {
        // Numbers in TJ move the text backward, hence the minus sign: -250 becomes 0.25 em, or
        // 0.125 em at a horizontal scale of 50 %. Numbers are not reported themselves, but only
        // with a string that follows.
        if (part.kind != PDOperandKind::String)
            adjustment = FixedMul(PDTextDistance{-part.InFixedSteps()}.InEms(), StateOf(text).horizScale);
        else if (!report(part.value))
            return false;
    }
    return true;
}

// --- Paths ---------------------------------------------------------------------------------

void PDPathEnum(PDPath* path, const PDPathEnumProcs* procs, RTWord clientData) {
    using Point = PDPathEnumProcs::Point;
    // Bundles the table and the client's data, because the segment procedure gets only one word of
    // data. `report` captures nothing and finds everything through that word.
    struct Client {
        const PDPathEnumProcs& procs;
        RTWord data;
    } client = {*procs, clientData};
    const auto report = [](PDContentMachine*, PDOperator code, Point a, Point b, Point c,
                           RTWord data) -> RTBool {
        const Client& to = *reinterpret_cast<Client*>(data);
        const auto call = [&](auto procedure, auto... points) {
            // A null procedure skips its segments and lets the enumeration go on.
            return !procedure || procedure(points..., to.data);
        };
        switch (code) {
        case op::MoveTo: return call(to.procs.moveTo, a);
        case op::LineTo: return call(to.procs.lineTo, a);
        case op::CurveTo: return call(to.procs.curveTo, a, b, c);
        // Both short forms of a curve have two points, with the end in `b`. For v, `a` is the
        // second control point, as the current point serves as the first. For y, `a` is the first,
        // and the end serves as the second.
        case op::CurveToV: return call(to.procs.vCurveTo, a, b);
        case op::CurveToY: return call(to.procs.yCurveTo, a, b);
        case op::Rectangle: return call(to.procs.rectangle, a, b);
        case op::ClosePath: return call(to.procs.closePath);
        default: return true;
        }
    };
    // Checks the kind before any procedure of the client is called.
    const PDPathRec& record = PathOf(path);
    PDPathEnumSegments(path->machine, &record, report, reinterpret_cast<RTWord>(&client));
}

int32_t PDPathGetPaintOp(PDPath* path) {
    // Translates the machine's flags one by one, so that the two sets of values need not agree. A
    // path painted with b* is closed, filled by the even-odd rule and stroked, which gives 0x01 +
    // 0x08 + 0x02 = 0x0B. The result is 0 for a path that is neither closed, painted nor a clip.
    static constexpr struct {
        uint16_t machine;
        int32_t client;
    } flags[] = {
        {kPathClose, kPaintClose},   {kPathStroke, kPaintStroke}, {kPathFill, kPaintFill},
        {kPathEOFill, kPaintEOFill}, {kPathClip, kPaintClip},     {kPathEOClip, kPaintEOClip},
    };
    int32_t result = 0;
    for (const auto& flag : flags) result |= PathOf(path).flags & flag.machine ? flag.client : 0;
    return result;
}

// --- Inline images -------------------------------------------------------------------------

void PDInlineImageGetAttrs(PDInlineImage* graphic, PDImageAttrsRec* attrs, int32_t size) {
    PDRequireRoom(attrs, size);
    // `colorSpace` is not set below and remains null from the clearing.
    const PDImageRec& image = ImageOf(graphic);
    *attrs = {};
    attrs->width = image.width;
    attrs->height = image.height;
    attrs->bitsPerComponent = image.bitsPerComponent;
    attrs->imageMask = image.imageMask;
    attrs->interpolate = image.interpolate;
    attrs->hasDecode = image.hasDecode;
    std::ranges::copy(image.decode, attrs->decode);
    attrs->family = image.family;
    // Derived from the table itself, so it is true exactly when
    // PDInlineImageColorSpaceGetIndexLookup has something to copy.
    attrs->indexed = !image.lookup.empty();
    attrs->hival = image.hival;
    // This is the smallest buffer size that PDInlineImageGetData accepts. If it is 0, that
    // function raises an error for every size.
    attrs->dataLength = int32_t(image.samples.size());
}

void PDInlineImageGetData(PDInlineImage* image, void* buffer, int32_t size) {
    CopyOut(ImageOf(image).samples, buffer, size);
}

void PDInlineImageColorSpaceGetIndexLookup(PDInlineImage* image, void* buffer, int32_t size) {
    CopyOut(ImageOf(image).lookup, buffer, size);
}
