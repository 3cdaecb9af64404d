#include "docmodel/navigation/articles.h"

#include "docmodel/dates.h"
#include "docmodel/pages/page_tree.h"
#include "docmodel/records.h"
#include "objects/containers.h"
#include "objects/storage/store.h"

// Calls visit(bead) for each bead of the ring that begins with `first`, until it returns false or the next
// bead is missing. If a damaged ring never leads back to `first`, the step limit ends the loop.
template <class Visit> static void ForRing(PDBead first, Visit visit) {
    if (!PDBeadIsValid(first)) return;
    StepLimit steps(LumObjGetDoc(first));
    for (PDBead bead = first; LumObjIs(bead, kLumDict) && steps.Next();) {
        if (!visit(bead)) return;
        bead = PDBeadGetNext(bead);
        if (LumObjEqual(bead, first)) return;
    }
}

// --- Lists of the document and of its pages -----------------------------------------------

static LumObj Threads(PDDoc* doc) {
    PDDocValidate(doc);
    return LumDictGetOfType(doc->catalog, atom::Threads, kLumArray);
}
static LumObj Beads(PDPage* page) { return LumDictGetOfType(PDPageGetLumObj(page), atom::B, kLumArray); }

// Length returns the length of the array that `find` returns, and Element returns one of its elements. If the
// array is missing or damaged, they return 0 and null.
template <class Find> static int32_t Length(Find find) {
    int32_t length = 0;
    RTTryRead([&] {
        const LumObj array = find();
        if (!LumObjIsNull(array)) length = LumArrayLength(array);
    });
    return length;
}
template <class Find> static LumObj Element(Find find, int32_t index) {
    LumObj element;
    RTTryRead([&] {
        const LumObj array = find();
        if (!LumObjIsNull(array)) element = LumArrayGet(array, index);
    });
    return element;
}

int32_t PDDocGetNumThreads(PDDoc* doc) {
    return Length([=] { return Threads(doc); });
}
PDThread PDDocGetThread(PDDoc* doc, int32_t index) {
    return Element([=] { return Threads(doc); }, index);
}
int32_t PDPageGetNumBeads(PDPage* page) {
    return Length([=] { return Beads(page); });
}
PDBead PDPageGetBead(PDPage* page, int32_t index) {
    return Element([=] { return Beads(page); }, index);
}

// --- Threads ---------------------------------------------------------------------------------

RTBool PDThreadIsValid(PDThread thread) { return LumObjIs(thread, kLumDict); }
LumObj PDThreadGetLumObj(PDThread thread) { return PDThreadIsValid(thread) ? thread : LumObj(); }

PDThread PDThreadFromLumObj(LumObj obj) {
    if (!PDThreadIsValid(obj)) Raise(kErrorBadThread);
    return obj;
}

RTBool PDThreadEqual(PDThread a, PDThread b) {
    return LumObjEqual(PDThreadFromLumObj(a), PDThreadFromLumObj(b));
}

int32_t PDDocGetThreadIndex(PDDoc* doc, PDThread thread) {
    PDThreadFromLumObj(thread); // raises an error for an invalid thread
    for (int32_t i = 0; i < PDDocGetNumThreads(doc); i++)
        if (PDThreadEqual(PDDocGetThread(doc, i), thread)) return i;
    return -1;
}

PDBead PDThreadGetFirstBead(PDThread thread) { return LumDictGet(PDThreadFromLumObj(thread), atom::F); }

int32_t PDThreadGetNumBeads(PDThread thread) {
    int32_t count = 0;
    ForRing(PDThreadGetFirstBead(thread), [&](PDBead) { return ++count; });
    return count;
}

int32_t PDThreadGetInfo(PDThread thread, const char* key, char* buffer, int32_t size) {
    return PDGetInfo(LumDictGet(PDThreadFromLumObj(thread), atom::I), key, buffer, size);
}

std::string PDThreadTitle(PDThread thread) {
    std::string title(size_t(PDThreadGetInfo(thread, "Title", nullptr, 0)) + 1, '\0');
    title.resize(size_t(PDThreadGetInfo(thread, "Title", title.data(), int32_t(title.size()))));
    return title;
}

// --- Beads -----------------------------------------------------------------------------------

RTBool PDBeadIsValid(PDBead bead) { return LumObjIs(bead, kLumDict) && LumDictKnown(bead, atom::R); }
RTBool PDBeadEqual(PDBead a, PDBead b) { return LumObjEqual(a, b); }
LumObj PDBeadGetLumObj(PDBead bead) { return PDBeadIsValid(bead) ? bead : LumObj(); }

PDBead PDBeadFromLumObj(LumObj obj) {
    if (!PDBeadIsValid(obj)) Raise(kErrorBadBead);
    return obj;
}

PDBead PDBeadGetNext(PDBead bead) { return LumObjIsNull(bead) ? bead : LumDictGet(bead, atom::N); }
PDBead PDBeadGetPrev(PDBead bead) { return LumObjIsNull(bead) ? bead : LumDictGet(bead, atom::V); }
RTBool PDBeadGetRect(PDBead bead, FixedRect* rect) {
    const RTBool has = LumGetRect(bead, atom::R, rect, PDPageOrigin(LumDictGet(bead, atom::P)));
    FixedRectUpright(rect);
    return has;
}

PDThread PDBeadGetThread(PDBead bead) {
    PDThread thread;
    ForRing(bead, [&](PDBead each) {
        thread = LumDictGet(each, atom::T);
        return LumObjIsNull(thread);
    });
    return thread;
}

int32_t PDBeadGetIndex(PDBead bead) {
    const PDThread thread = PDBeadGetThread(bead);
    int32_t index = -1, position = 0;
    if (!LumObjIsNull(thread)) {
        ForRing(PDThreadGetFirstBead(thread), [&](PDBead each) {
            if (LumObjEqual(each, bead)) index = position;
            position++;
            return index < 0;
        });
    }
    return index;
}

PDPage* PDBeadAcquirePage(PDBead bead, PDDoc* doc) {
    PDPage* page = nullptr;
    RTTryRead([&] {
        const LumObj dict = LumDictGetOfType(bead, atom::P, kLumDict);
        const int32_t index = LumObjIsNull(dict) ? -1 : PageTreeGetPageObjNum(dict);
        if (index >= 0) page = PDDocAcquirePage(doc, index);
    });
    return page;
}

// --- What files may lack -------------------------------------------------------------------------

RTBool PDDocNeedUpdatePageRefsToBeads(PDDoc* doc) {
    if (PDDocGetFlags(doc) & kDocLinearized || PDDocGetNumThreads(doc) == 0) return false;
    bool needed = true;
    RTTryRead([&] {
        const LumObj page = LumDictGet(PDThreadGetFirstBead(PDDocGetThread(doc, 0)), atom::P);
        needed = !LumDictKnown(page, atom::B);
    });
    return needed;
}

template <class Visit> static void ForAllBeads(PDDoc* doc, Visit visit) {
    StepLimit steps(doc->lumDoc); // one limit for all threads, which could name the same long ring
    for (int32_t i = 0; i < PDDocGetNumThreads(doc); i++) {
        const PDThread thread = PDDocGetThread(doc, i);
        RTTryRead([&] {
            ForRing(PDThreadGetFirstBead(thread), [&](PDBead bead) {
                RTTryRead([&] { visit(thread, bead); });
                return steps.Next();
            });
        });
    }
}

void PDDocCreateAllPageRefsToBeads(PDDoc* doc) {
    ForAllBeads(doc, [=](PDThread, PDBead bead) {
        const LumObj page = LumDictGet(bead, atom::P);
        if (!LumDictKnown(page, atom::B)) LumDictPut(page, atom::B, LumNewArray(doc->lumDoc, false, 0));
        const LumObj beads = LumDictGet(page, atom::B);
        LumArrayPut(beads, LumArrayLength(beads), bead);
    });
}

void PDDocCreateAllBeadRefsToThreads(PDDoc* doc) {
    ForAllBeads(doc, [](PDThread thread, PDBead bead) {
        if (!LumDictKnown(bead, atom::T)) LumDictPut(bead, atom::T, thread);
    });
}
