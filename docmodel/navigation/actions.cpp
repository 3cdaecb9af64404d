#include "docmodel/navigation/actions.h"

#include "docmodel/reading.h"
#include "docmodel/records.h"
#include "objects/containers.h"
#include "objects/storage/store.h"

static bool IsDestination(LumObj obj) {
    const LumType type = LumObjGetType(obj);
    return type == kLumArray || type == kLumName || type == kLumString;
}

// Returns the type of the action in `dict`: its entry S or, in the oldest files, its entry Subtype. `dict`
// can also be an annotation, which has a Rect. Its Subtype is not the type of an action.
static LumObj TypeOf(LumObj dict) {
    const LumObj type = LumDictGet(dict, atom::S);
    return LumObjIsNull(type) && !LumDictKnown(dict, atom::Rect) ? LumDictGet(dict, atom::Subtype) : type;
}

RTBool PDActionIsValid(PDAction action) {
    return IsDestination(action) || (LumObjIs(action, kLumDict) && !LumObjIsNull(TypeOf(action)));
}

LumObj PDActionGetLumObj(PDAction action) { return PDActionIsValid(action) ? action : LumObj(); }

PDAction PDActionFromLumObj(LumObj obj) {
    if (!PDActionIsValid(obj)) Raise(kErrorBadAction);
    return obj;
}

RTBool PDActionEqual(PDAction a, PDAction b) { return LumObjEqual(a, b); }

RTAtom PDActionGetSubtype(PDAction action) {
    RTAtom subtype = kNoAtom;
    PDReadOrRaise(kErrorBadAction, [&] {
        if (IsDestination(action)) {
            subtype = atom::GoTo;
        } else if (LumObjIs(action, kLumDict)) {
            const LumObj type = TypeOf(action);
            if (LumObjIs(type, kLumName)) subtype = LumNameValue(type);
        }
    });
    return subtype;
}

PDViewDest PDActionGetDest(PDAction action) {
    PDViewDest dest = action;
    PDReadOrRaise(kErrorBadAction, [&] {
        if (!IsDestination(action)) dest = LumDictGet(action, atom::D);
    });
    return dest;
}

PDFileSpec PDActionGetFileSpec(PDAction action) {
    return LumObjIs(action, kLumDict) ? LumDictGet(action, atom::F) : LumObj();
}

PDAction LumDictGetAction(LumObj dict) {
    PDAction action;
    PDReadOrRaise(kErrorBadAction, [&] {
        action = LumDictGet(dict, atom::Dest);
        if (LumObjIsNull(action)) action = LumDictGet(dict, atom::A);
        if (LumObjIsNull(action)) action = LumDictGet(dict, atom::Action); // in the oldest files
    });
    return action;
}

// Returns the named destination to which a GoTo or GoToR dictionary leads, or null if there is none.
static LumObj DestinationName(PDAction action) {
    const RTAtom subtype = PDActionGetSubtype(action);
    if (!LumObjIs(action, kLumDict) || (subtype != atom::GoTo && subtype != atom::GoToR)) return {};
    const LumObj dest = LumDictGet(action, atom::D);
    return LumObjIs(dest, kLumName) || LumObjIs(dest, kLumString) ? dest : LumObj();
}

RTBool PDActionHasNamedDest(PDAction action) { return !LumObjIsNull(DestinationName(action)); }

int32_t PDActionGetDestinationName(PDAction action, char* buffer, int32_t size) {
    const LumObj name = DestinationName(action);
    if (LumObjIsNull(name)) return 0;
    return PDCopyText(LumObjIs(name, kLumName) ? LumNameString(name) : LumStringCopy(name), buffer, size);
}

PDThread PDActionGetThread(PDAction action, PDDoc* doc) {
    const LumObj which = PDActionGetDest(action);
    switch (LumObjGetType(which)) {
    case kLumNull: Raise(kErrorBadAction);
    case kLumInteger: return PDDocGetThread(doc, LumIntegerValue(which));
    case kLumString: {
        const std::string title = LumStringCopy(which);
        for (int32_t i = 0; i < PDDocGetNumThreads(doc); i++) {
            const PDThread thread = PDDocGetThread(doc, i);
            if (PDThreadIsValid(thread) && PDThreadTitle(thread) == title) return thread;
        }
        return {};
    }
    default: return PDThreadFromLumObj(which);
    }
}

PDBead PDActionGetBead(PDAction action, PDThread thread) {
    PDBead bead = PDThreadGetFirstBead(thread);
    if (!LumObjIs(action, kLumDict)) return bead;
    const LumObj which = LumDictGet(action, atom::B);
    if (LumObjIs(which, kLumDict)) return which;
    if (!LumObjIs(which, kLumInteger) || LumObjIsNull(bead)) return bead;
    // The beads of a thread form a ring, so complete turns around the ring can be left out.
    int32_t steps = LumIntegerValue(which);
    const int32_t count = PDThreadGetNumBeads(thread);
    for (steps = count > 0 ? steps % count : 0; steps > 0 && !LumObjIsNull(bead); steps--)
        bead = PDBeadGetNext(bead);
    return bead;
}

// Reads the objects in `obj`, and those up to `depth` levels below them. Leaves out destinations (the entries
// D and Dest), because otherwise, the pages to which they lead would be read, too.
static void Preload(LumObj obj, int depth) {
    LumForEach(obj, [&](LumObj key, LumObj value) {
        if (LumObjIs(key, kLumName) && !LumObjIsNull(value)) {
            const RTAtom name = LumNameValue(key);
            if (name == atom::D || name == atom::Dest) return;
        }
        if (depth == 0) return;
        Preload(key, depth - 1);
        Preload(value, depth - 1);
    });
}

void PDActionPreload(PDAction action) {
    if (!LumObjIs(action, kLumArray)) Preload(action, 1);
}
