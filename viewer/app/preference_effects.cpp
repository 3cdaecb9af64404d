// Applies a changed preference to the toolbar and menu bar, to the panes, and to the way pages are drawn.
#include "viewer/app/app_record.h"

#include "content/draw/calibration.h"
#include "docmodel/drawing/page_cache.h"
#include "docmodel/startup.h"
#include "objects/storage/store.h"
#include "viewer/annots/notes.h"
#include "viewer/app/startup.h"
#include "viewer/base/geometry.h"
#include "viewer/base/idle.h"
#include "viewer/base/preferences.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/annotations.h"
#include "viewer/page/page_view.h"
#include "viewer/panes/thumbnail_pane.h"

using namespace viewer;

namespace {

// Passes preferences on to the parts of the viewer that act on them. UIAppApplyPrefs does this
// once for the stored values and then installs PreferenceWasSet as the observer. From then on, a
// preference that is set goes through Apply, which updates the settings, and then through Show,
// which redraws what depends on them. Changed values are also saved shortly afterwards. The order
// matters: Show must come after Apply, so that drawing uses the new settings.
template <class Visit> void ForEachPageView(Visit visit) {
    ForEachDoc([&](UIDoc* doc) {
        if (UIPageView* pageView = UIDocGetPageView(doc)) visit(pageView);
    });
}

void RedrawPages() {
    // The cache holds pages drawn with the old settings. Without this, the views could show these
    // again.
    PDPageCacheFlushAll();
    ForEachPageView(UIPageViewInvalidateAll);
}

void RedrawThumbnails() {
    ForEachDoc([](UIDoc* doc) {
        // A document can be without a thumbnail pane, and is then skipped.
        if (UIThumbView* pane = UIDocGetThumbView(doc)) UIThumbViewInvalidateAll(pane);
    });
}

void RestyleNotes(UIPageView* pageView) {
    UIPageViewInvalidateAll(pageView);
    UITextAnnotRestylePopup(pageView);
}

// Combines a switch and a threshold into one level, where 0 means off. With a threshold of 9, the
// result is 9 if the switch is on and 0 if it is off.
int16_t LevelIfOn(UIAppPrefIndex on, UIAppPrefIndex level) {
    return PrefFlag(on) ? Narrow(PrefNumber(level)) : 0;
}

void Apply(UIAppPrefIndex index) {
    const int32_t value = PrefNumber(index);
    switch (index) {
    case kPrefShowToolbar: return value ? UIToolBarShow(App().toolBar) : UIToolBarHide(App().toolBar);
    case kPrefShowMenubar: return value ? UIMenubarShow(App().menubar) : UIMenubarHide(App().menubar);
    case kPrefShowLargeImages: return PDPrefSetLargeImages(value != 0);
    case kPrefGreekText:
    // Both preferences lead to the same calculation from their current values, so it does not
    // matter which of them is set first. After the second one, the level is right.
    case kPrefGreekThreshold: return PDPrefSetGreekLevel(LevelIfOn(kPrefGreekText, kPrefGreekThreshold));
    case kPrefAntialiasText:
    case kPrefAntialiasThreshold:
        return PDPrefSetAntialiasLevel(LevelIfOn(kPrefAntialiasText, kPrefAntialiasThreshold));
    case kPrefSubstituteFonts: return PDPrefSetSubstFonts(uint8_t(value));
    case kPrefCalibratedColor:
        // The calibration is chosen first, so that it is in place when the drawing code is told
        // whether to use it.
        value ? PrefSetColorCal() : PrefSetDefColorCal();
        return PDPrefSetCalColor(value != 0);
    case kPrefUsePageCache: return value ? PDPageCacheOn() : PDPageCacheOff();
    case kPrefMaxPageCacheZoom: return PDPageCacheSetMaxScale(value);
    case kPrefMinPageCacheTicks: return PDPageCacheSetSlowPagesOnly(uint32_t(value));
    case kPrefMaxLumDocCache: return LumSetMaxDocStorage(value);
    case kPrefThumbViewScale: return UIThumbViewSetScale(value);
    // Other preferences have no setting to update here, though Show may still redraw for them.
    default: return;
    }
}

// Redraws everything that looks different after a change of the preference `index`.
void Show(UIAppPrefIndex index) {
    switch (index) {
    case kPrefShowLargeImages:
    case kPrefGreekText:
    case kPrefGreekThreshold:
    case kPrefAntialiasText:
    case kPrefAntialiasThreshold:
    case kPrefHonorHiddenPages: return RedrawPages();
    case kPrefDrawMissingThumbs:
    case kPrefThumbViewScale: return RedrawThumbnails();
    case kPrefNoteFontName:
    case kPrefNotePointSize: return ForEachPageView(RestyleNotes);
    // Clears the status row, where text in the old unit could otherwise remain.
    case kPrefPageUnits: return ForEachDoc([](UIDoc* doc) { UIDocClearStatusPanel(doc, 0); });
    case kPrefFitAnnotations:
        return ForEachPageView([](UIPageView* pageView) { UIPageViewInvalidateAnnots(pageView, kNoAtom); });
    default: return;
    }
}

void SavePreferences(RTWord) { UIAppSavePreferences(); }

// Normally, documents are redrawn only if the preference has changed, because the preference dialogs also set
// unchanged values. kPrefHonorHiddenPages and kPrefDrawMissingThumbs, which no dialog sets, always cause a
// redraw. Changed preferences are saved after a second, in case the process is killed.
void PreferenceWasSet(UIAppPrefIndex index, bool changed) {
    // A save that is already waiting also covers this change, so a dialog that changes five
    // preferences causes one save. Later changes do not postpone it.
    if (changed && !UIAppGetIdleProcDueTime(SavePreferences, 0))
        UIAppRegisterDelayedProc(SavePreferences, 0, kTicksPerSecond);
    // Setting an unchanged value still applies it, except for the scale of the thumbnails.
    if (changed || index != kPrefThumbViewScale) Apply(index);
    if (changed || index == kPrefHonorHiddenPages || index == kPrefDrawMissingThumbs) Show(index);
}

} // namespace

void UIAppApplyPrefs() {
    for (UIAppPrefIndex index :
         {kPrefShowToolbar, kPrefThumbViewScale, kPrefShowLargeImages, kPrefGreekText, kPrefAntialiasText,
          kPrefSubstituteFonts, kPrefUsePageCache, kPrefMaxPageCacheZoom, kPrefMinPageCacheTicks,
          kPrefMaxLumDocCache, kPrefCalibratedColor})
        Apply(index);
    // Comes last, so that the calls above can't start a save or a redraw through the observer.
    SetPreferenceObserver(PreferenceWasSet);
}
