/*
 * Looks up a destination by its name and moves the page view to it. Errors from damaged documents
 * end here, so callers see only a null destination or a view that stays where it is.
 */
#include "plugins/web/support/destinations.h"

#include "objects/object.h"
#include "support/atom.h"
#include "support/error.h"
#include "support/files/read_mode.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

// Older documents identify destinations by name objects, and newer ones by string objects, so both are tried.
PDViewDest PlugSupFindDest(UIDoc* doc, const std::string& name) {
    PDDoc* pdDoc = UIDocGetPDDoc(doc);
    const RTGiveWay giveWay(PDDocGetFile(pdDoc));
    PDViewDest dest;
    // If the lookup by name object raises an error, the string object is not tried, and `dest`
    // keeps its initial value.
    RTIgnoreErrors([&] {
        dest = PDViewDestResolve(LumDirectName(RTAtomFromString(name.c_str())), pdDoc);
        if (!LumObjIsNull(dest)) return;
        const LumObj text = LumNewString(PDDocGetLumDoc(pdDoc), false, name.data(), int32_t(name.size()));
        dest = PDViewDestResolve(text, pdDoc);
    });
    return dest;
}

void PlugSupGoToDest(UIDoc* doc, const std::string& name) {
    UIPageView* pageView = UIDocGetPageView(doc);
    const PDViewDest dest = PlugSupFindDest(doc, name);
    if (!pageView || LumObjIsNull(dest)) return;
    UIPageViewBeginOperation(pageView);
    // An error must not skip UIPageViewEndOperation, which has to match the call above.
    RTIgnoreErrors([&] { UIPageViewUseThisDestination(pageView, PDViewDestFromLumObj(dest), kFixedOne); });
    UIPageViewEndOperation(pageView);
}
