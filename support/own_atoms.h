// Atoms with constants, in addition to the fixed ones in atom.h.
//
// Their numbers can change whenever one is added, so plug-ins must not use these constants.
#pragma once

#include "support/atom.h"

// clang-format off
#define RT_OWN_ATOMS \
    RT_ATOM(AA) RT_ATOM(AP) RT_ATOM(AS) RT_ATOM(BaseState) RT_ATOM(BM) RT_ATOM(Bounds) RT_ATOM(C0) \
    RT_ATOM(C1) RT_ATOM(CA) RT_ATOM(ca) RT_ATOM(CenterWindow) RT_ATOM(CIDToGIDMap) RT_ATOM(Cstring) \
    RT_ATOM(Di) RT_ATOM(DisableFullscreen) RT_ATOM(DisableKeyboard) RT_ATOM(Dm) RT_ATOM(Dur) \
    RT_ATOM(FitWindow) RT_ATOM(Functions) RT_ATOM(Hid) RT_ATOM(HideMenubar) RT_ATOM(HideToolbar) \
    RT_ATOM(HideWindowUI) RT_ATOM(Mask) RT_ATOM(NonFullScreenPageMode) RT_ATOM(OCProperties) \
    RT_ATOM(OFF) RT_ATOM(PaintProc) RT_ATOM(Popup) RT_ATOM(Shading) RT_ATOM(ShadingType) \
    RT_ATOM(SMask) RT_ATOM(Thresholds) RT_ATOM(ToUnicode) RT_ATOM(Trans) RT_ATOM(ViewerPreferences)
// clang-format on

namespace atom {
enum : RTAtom {
    LastFixed = PredefinedCount - 1,
#define RT_ATOM(name) name,
    RT_OWN_ATOMS
#undef RT_ATOM
        MadeAtStart // how many atoms there are at the start
};
} // namespace atom
