#include "docmodel/navigation/destinations.h"

#include "docmodel/navigation/name_tree.h"
#include "docmodel/pages/page_tree.h"
#include "docmodel/records.h"
#include "objects/containers.h"
#include "objects/files/linearized.h"
#include "support/atom.h"
#include "support/files/read_mode.h"

RTBool PDViewDestIsValid(PDViewDest dest) {
    if (!LumObjIs(dest, kLumArray)) return false;
    const LumObj page = LumArrayGet(dest, 0);
    if (LumObjIsIndirect(page)) {
        // Request the data of the page, which will probably be shown soon.
        if (PDDoc* doc = PDDocOf(LumObjGetDoc(page)))
            RTIgnoreErrors([&] { PDLinearReadAheadObjPage(doc->loader, page); });
    }
    return LumObjIs(page, kLumDict) || LumObjIs(page, kLumInteger);
}

LumObj PDViewDestGetLumObj(PDViewDest dest) { return PDViewDestIsValid(dest) ? dest : LumObj(); }

PDViewDest PDViewDestFromLumObj(LumObj obj) {
    if (!PDViewDestIsValid(obj)) Raise(kErrorBadAction);
    return obj;
}

// --- The parts of a destination ----------------------------------------------------

static int32_t PageOf(PDViewDest dest) {
    const LumObj page = LumArrayGet(dest, 0);
    if (LumObjIsNull(page)) return 0;
    return LumObjIs(page, kLumInteger) ? LumIntegerValue(page) : PageTreeGetPageObjNum(page);
}

RTAtom PDViewDestGetFitType(PDViewDest dest) {
    const LumObj name = LumArrayGet(dest, 1);
    return LumObjIs(name, kLumName) ? LumNameValue(name) : RTAtom(atom::FitR);
}

int32_t PDViewDestGetPageNumber(PDViewDest dest, PDDoc* doc) {
    const int32_t page = PageOf(dest);
    return page >= 0 && page < PDDocGetNumPages(doc) ? page : -1;
}

// Returns PDPageOrigin for the page that `dest` names by a reference, or by its number in `doc`.
static DoublePoint OriginOf(PDViewDest dest, PDDoc* doc) {
    const LumObj page = LumArrayGet(dest, 0);
    if (!doc) return {};
    const RTReadMode mode(doc->file, RTReadMode::Wait); // wait for missing data, as reading the page does
    if (!LumObjIs(page, kLumInteger)) return PDPageOrigin(page);
    const int32_t index = PDViewDestGetPageNumber(dest, doc);
    return index < 0 ? DoublePoint() : PDPageOrigin(PageTreeGetPageObj(doc->pagesRoot, index));
}

// Converts a coordinate of a destination. Returns kDestUnchanged if the destination does not specify this
// coordinate. `value` is then null or, in files from some programs, -32768 or less.
//
// But if `origin`, the origin of the page, is near such a low number, the number is a real coordinate.
static Fixed CoordinateOf(LumObj value, double origin) {
    if (LumObjIsNull(value)) return kDestUnchanged;
    const double number = LumDoubleValue(value);
    const bool isFar = std::abs(number - origin) > INT16_MAX;
    return number <= INT16_MIN && isFar ? kDestUnchanged : LumCoordinateValue(value, origin);
}

void PDViewDestGetAttr(PDViewDest dest, int32_t* page, RTAtom* fitType, FixedRect* rect, Fixed* zoom) {
    PDDoc* doc = LumObjIs(dest, kLumArray) ? PDDocOf(LumObjGetDoc(dest)) : nullptr;
    PDViewDestGetAttrIn(doc, dest, page, fitType, rect, zoom);
}

void PDViewDestGetAttrIn(PDDoc* doc, PDViewDest dest, int32_t* page, RTAtom* fitType, FixedRect* rect,
                         Fixed* zoom) {
    if (!LumObjIs(dest, kLumArray)) Raise(kErrorBadAction);
    const RTAtom fit = PDViewDestGetFitType(dest);
    FixedRect place = {kDestUnchanged, kDestUnchanged, kDestUnchanged, kDestUnchanged};
    Fixed scale = kDestUnchanged;

    // The numbers in each type of destination, after the first two elements of the array.
    static const struct {
        RTAtom fit;
        std::initializer_list<Fixed FixedRect::*> numbers;
    } fits[] = {
        {atom::XYZ, {&FixedRect::left, &FixedRect::top}},
        {atom::FitH, {&FixedRect::top}},
        {atom::FitBH, {&FixedRect::top}},
        {atom::FitV, {&FixedRect::left}},
        {atom::FitBV, {&FixedRect::left}},
        {atom::FitR, {&FixedRect::left, &FixedRect::bottom, &FixedRect::right, &FixedRect::top}},
    };
    const DoublePoint origin = rect ? OriginOf(dest, doc) : DoublePoint();
    for (const auto& each : fits) {
        if (each.fit != fit) continue;
        int32_t element = 2;
        for (Fixed FixedRect::*number : each.numbers) {
            const bool isAcross = number == &FixedRect::left || number == &FixedRect::right;
            place.*number = CoordinateOf(LumArrayGet(dest, element++), isAcross ? origin.h : origin.v);
        }
    }
    if (const LumObj value = fit == atom::XYZ ? LumArrayGet(dest, 4) : LumObj(); !LumObjIsNull(value))
        scale = LumFixedValue(value);
    if (fit == atom::FitR && place.top < place.bottom) std::swap(place.top, place.bottom);

    if (page) *page = PageOf(dest);
    if (fitType) *fitType = fit;
    if (rect) *rect = place;
    if (zoom) *zoom = scale;
}

// --- Names ---------------------------------------------------------------------------

// Looks `name` up in the dictionary Dests, the older list of named destinations.
static LumObj DestByName(PDDoc* doc, const std::string& name) {
    const LumObj dests = LumDictGetOfType(doc->catalog, atom::Dests, kLumDict);
    RTAtom key;
    if (LumObjIsNull(dests) || !RTAtomExistsForString(name.c_str(), &key)) return {};
    // Some programs write the name of a heading twice if the heading begins a page: first with the end of the
    // page before, and then with the place of the heading. So the last one counts.
    LumObj found;
    LumForEach(dests, [&](LumObj each, LumObj dest) {
        if (LumNameValue(each) == key) found = dest;
    });
    return found;
}

// Looks `text` up in the name tree, the newer list of named destinations.
static LumObj DestByString(PDDoc* doc, const std::string& text) {
    const LumObj names = LumDictGetOfType(doc->catalog, atom::Names, kLumDict);
    const LumObj tree = LumObjIsNull(names) ? LumObj() : LumDictGetOfType(names, atom::Dests, kLumDict);
    return PDNameTreeLookup(tree, text.data(), int32_t(text.size()));
}

LumObj PDViewDestResolve(PDViewDest dest, PDDoc* doc) {
    PDDocValidate(doc);
    PDLinearReadAheadNamedDests(doc->loader);
    const bool isName = LumObjIs(dest, kLumName);
    if (!isName && !LumObjIs(dest, kLumString)) return dest;
    const std::string text = isName ? RTAtomGetString(LumNameValue(dest)) : LumStringCopy(dest);
    LumObj found = isName ? DestByName(doc, text) : DestByString(doc, text);
    // A name is usually in the dictionary Dests, and a string in the name tree. But if `dest` comes from a
    // link in another file, it can be the other way round. That file can't know which of the two lists this
    // document has.
    if (LumObjIsNull(found)) found = isName ? DestByString(doc, text) : DestByName(doc, text);
    return LumObjIs(found, kLumDict) ? LumDictGet(found, atom::D) : found;
}
