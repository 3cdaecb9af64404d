// The handlers of the built-in transitions. Each has a table of variants. A variant has a name for the user,
// a procedure that plays it, and the entries of a transition dictionary that select it.
#include "docmodel/pages/transitions.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "support/own_atoms.h"
#include "support/util.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/transitions/effects.h"
#include "viewer/transitions/transition.h"

#include <optional>
#include <span>
#include <vector>

namespace viewer {
namespace {

// A variant of a transition. An optional entry that is empty here matches any value in the transition
// dictionary.
struct Variant {
    // Besides being shown, the name is the key by which CompleteTransDict finds the variant.
    TextId nameID;
    // Execute calls this without a test, so it may be null only in a table whose handler has
    // another Execute.
    void (*play)(Playback& playback);
    std::optional<int32_t> direction = {}; // Di, in degrees
    std::optional<RTAtom> dimension = {};  // Dm: horizontal or vertical edges
    std::optional<RTAtom> motion = {};     // M: inwards or outwards
};

// Shows the new page in a single copy, without steps in between.
constexpr Variant kReplace[] = {{kTextReplace, [](Playback& p) { p.Copy(p.Area()); }}};
// Angles run counterclockwise from 0, which points right, so 90 is up and 270 is down. The variant
// for 0 is first, as 0 is also the default of Di.
constexpr Variant kWipe[] = {
    {kTextWipeRight, [](Playback& p) { PlayWipe(p, Edges::Across, false); }, 0},
    {kTextWipeLeft, [](Playback& p) { PlayWipe(p, Edges::Across, true); }, 180},
    {kTextWipeDown, [](Playback& p) { PlayWipe(p, Edges::Down, false); }, 270},
    {kTextWipeUp, [](Playback& p) { PlayWipe(p, Edges::Down, true); }, 90},
};
// The empty braces skip the direction, so Di has no influence. Horizontal edges (H) move down or
// up, hence Edges::Down.
constexpr Variant kSplit[] = {
    {kTextSplitDownInwards, [](Playback& p) { PlaySplit(p, Edges::Down, false); }, {}, atom::H, atom::I},
    {kTextSplitDownOutwards, [](Playback& p) { PlaySplit(p, Edges::Down, true); }, {}, atom::H, atom::O},
    {kTextSplitAcrossInwards, [](Playback& p) { PlaySplit(p, Edges::Across, false); }, {}, atom::V, atom::I},
    {kTextSplitAcrossOutwards, [](Playback& p) { PlaySplit(p, Edges::Across, true); }, {}, atom::V, atom::O},
};
constexpr Variant kBlinds[] = {
    {kTextBlindsHorizontal, [](Playback& p) { PlayBlinds(p, Edges::Down); }, {}, atom::H},
    {kTextBlindsVertical, [](Playback& p) { PlayBlinds(p, Edges::Across); }, {}, atom::V},
};
constexpr Variant kBox[] = {
    {kTextBoxInwards, [](Playback& p) { PlayBox(p, false); }, {}, {}, atom::I},
    {kTextBoxOutwards, [](Playback& p) { PlayBox(p, true); }, {}, {}, atom::O},
};
// Any other angle, such as 90, matches no row and plays the first one.
constexpr Variant kGlitter[] = {
    {kTextGlitterRight, [](Playback& p) { PlayGlitter(p, Sweep::Across); }, 0},
    {kTextGlitterDown, [](Playback& p) { PlayGlitter(p, Sweep::Down); }, 270},
    {kTextGlitterDiagonal, [](Playback& p) { PlayGlitter(p, Sweep::Diagonal); }, 315},
};
constexpr Variant kDissolve[] = {{kTextDissolve, PlayDissolve}};
// There is nothing to play here, as ExecuteRandom never looks at the table. The row supplies the
// name that the user sees.
constexpr Variant kRandom[] = {{kTextRandom, nullptr}};

struct BuiltInHandler : UITransHandler {
    const char* type;
    std::span<const Variant> variants;
};

// The cast holds because these procedures are installed only by Handler, which builds a
// BuiltInHandler around each record.
const BuiltInHandler& Self(UITransHandler* handler) { return *static_cast<BuiltInHandler*>(handler); }

// Returns the variant that the entries of `trans` select. If no variant matches, returns the first one. An
// entry that can't be read has its default value.
const Variant& VariantOf(UITransHandler* handler, PDTrans trans) {
    const int32_t direction = Guarded([&] { return LumDictGetInteger(trans, atom::Di, 0); });
    const RTAtom dimension = GuardedOr(atom::H, [&] { return LumDictGetName(trans, atom::Dm, atom::H); });
    // Every value except O counts as inwards, also a missing or unreadable one.
    const bool outwards = Guarded([&] { return LumDictGetName(trans, atom::M) == atom::O; });
    const RTAtom motion = outwards ? atom::O : atom::I;
    for (const Variant& variant : Self(handler).variants) {
        // An empty entry is replaced by the very value it is compared with, so it always matches.
        // For Split with Dm = V and no M, the first two rows fail on H, and the third matches with
        // V and I.
        if (variant.direction.value_or(direction) == direction &&
            variant.dimension.value_or(dimension) == dimension && variant.motion.value_or(motion) == motion)
            return variant;
    }
    // This is reached by Wipe with Di = 45, for example. It requires that no table is empty.
    return Self(handler).variants.front();
}

RTAtom GetType(UITransHandler* handler) { return RTAtomFromString(Self(handler).type); }

int32_t GetUIName(UITransHandler* handler, PDTrans trans, char* buffer, int32_t size) {
    return CopyText(Text(VariantOf(handler, trans).nameID), buffer, size);
}

int32_t GetItemUIName(UITransHandler* handler, int32_t index, char* buffer, int32_t size) {
    const std::span variants = Self(handler).variants;
    // The cast makes a negative index huge, so one comparison rejects both ends. Such an index
    // gives an empty text.
    return CopyText(size_t(index) < variants.size() ? Text(variants[size_t(index)].nameID) : "", buffer,
                    size);
}

// Puts into `dict` just the entries that the named variant sets: Di alone for a wipe, Dm and M for
// a split. An unknown name leaves `dict` unchanged.
void CompleteTransDict(UITransHandler* handler, const char* uiName, LumObj dict) {
    for (const Variant& variant : Self(handler).variants) {
        if (!UISysStringEquals(uiName, variant.nameID)) continue;
        if (variant.direction) LumDictPut(dict, atom::Di, LumDirectFixed(IntToFixed(*variant.direction)));
        if (variant.dimension) LumDictPut(dict, atom::Dm, LumDirectName(*variant.dimension));
        if (variant.motion) LumDictPut(dict, atom::M, LumDirectName(*variant.motion));
    }
}

void Execute(UITransHandler* handler, PDTrans trans, UITransitionPort* source, UITransitionPort* destination,
             Fixed duration) {
    Playback playback(source, destination, duration);
    VariantOf(handler, trans).play(playback);
}

// Plays a transition that is chosen at random from those of all registered handlers, including the handlers
// of plug-ins. If the choice is the transition "Random" itself, chooses again.
void ExecuteRandom(UITransHandler*, PDTrans, UITransitionPort* source, UITransitionPort* destination,
                   Fixed duration) {
    using Choices = std::vector<std::pair<UITransHandler*, std::string>>;
    Choices choices;
    UITransEnumerateTransitionNames(
        [](UITransHandler* handler, const char* name, RTWord all) -> RTBool {
            // The pair holds a std::string, so the name is copied and remains usable after the
            // enumeration.
            FromWord<Choices*>(all)->emplace_back(handler, name);
            return true;
        },
        ToWord(&choices));

    // The transition made below needs a document to be created in. It is disposed of when this
    // function returns, thus after the transition has played.
    const std::unique_ptr<LumDoc, decltype(&LumDocDispose)> scratch(LumNewDoc(false), LumDocDispose);
    const auto playOne = [&] {
        // Scales a random number below 32768 to an index, multiplying before dividing. With 20
        // choices, 16384 gives 10 and 32767 gives 19, the last one.
        const auto& [handler, name] = choices[size_t(RTrand()) * choices.size() / 32768];
        const PDTrans trans = UITransCreatePDTransFromLumDocAndUIName(scratch.get(), name.c_str(), duration);
        // If "Random" was chosen, this call enters ExecuteRandom again, which collects the choices
        // anew.
        UITransHandlerExecute(handler, trans, source, destination, duration);
    };
    // The tests for an empty list and a missing document come first, because playOne relies on
    // both. If anything fails, the whole area is copied at once, so that the new page still
    // appears.
    if (choices.empty() || !scratch || RTTry(playOne)) {
        const Playback playback(source, destination, 0);
        playback.Copy(playback.Area());
    }
}

// All handlers share these procedures and differ in their type and table; only "Random" passes its
// own `execute`. The span does not own its rows, so it must refer to a table that lasts as long as
// the handler.
constexpr BuiltInHandler Handler(const char* type, std::span<const Variant> variants,
                                 decltype(UITransHandler::Execute) execute = Execute) {
    return {{.GetType = GetType,
             .Execute = execute,
             .GetUIName = GetUIName,
             .GetItemUIName = GetItemUIName,
             .CompleteTransDict = CompleteTransDict},
            type,
            variants};
}

// The array is static and not const because pointers to its elements are handed out at
// registration.
BuiltInHandler builtInHandlers[] = {
    Handler("R", kReplace),         Handler("Wipe", kWipe),
    Handler("Split", kSplit),       Handler("Blinds", kBlinds),
    Handler("Box", kBox),           Handler("Glitter", kGlitter),
    Handler("Dissolve", kDissolve), Handler("Random", kRandom, ExecuteRandom),
};

} // namespace
} // namespace viewer

void UIAppRegisterBuiltInTransHandlers() {
    // The reference binds to the base part of each element, and its address is what Self later
    // casts back.
    for (UITransHandler& handler : viewer::builtInHandlers) UIAppRegisterTransHandler(&handler);
}
