// Reads the bookmarks, articles, actions and annotations of a document. Only the first entries of long lists
// are read.
#include "docmodel/navigation/annotations.h"
#include "docmodel/navigation/bookmarks.h"
#include "docmodel/pages/thumbnails.h"
#include "docmodel/pages/transitions.h"
#include "graphics/test_port.h"
#include "tools/fuzz/use.h"

#include <algorithm>

namespace {

constexpr int32_t kMostEntries = 20;

char text[24]; // short, so that texts get cut

template <class Work> void TryFirstOf(int32_t count, Work work) {
    for (int32_t i = 0; i < std::min(count, kMostEntries); i++) RTIgnoreErrors([&] { work(i); });
}

void UseDestination(PDViewDest named, PDDoc* doc) {
    const PDViewDest dest = PDViewDestResolve(named, doc);
    int32_t page;
    RTAtom fit;
    FixedRect rect;
    Fixed zoom;
    PDViewDestGetAttr(dest, &page, &fit, &rect, &zoom);
    PDViewDestGetPageNumber(dest, doc);
}

void UseFileSpec(PDFileSpec file, PDDoc* doc) {
    PDFileSpecGetDIPath(file, text, sizeof text);
    const RTPathPtr own(RTFileAcquirePathName(PDDocGetFile(doc)), {RTFileGetFileSys(PDDocGetFile(doc))});
    const RTPathPtr named(PDFileSpecAcquireRTPath(file, own.get()), {PDFileSpecGetFileSys(file)});
}

void UseAction(PDAction action, PDDoc* doc) {
    TryEach([=] { PDActionPreload(action); }, [=] { UseDestination(PDActionGetDest(action), doc); },
            [=] { PDActionGetDestinationName(action, text, sizeof text); },
            [=] { UseFileSpec(PDActionGetFileSpec(action), doc); },
            [=] { PDActionGetBead(action, PDActionGetThread(action, doc)); });
}

void UseBookmark(PDBookmark item, PDDoc* doc) {
    TryEach([=] { PDBookmarkGetTitle(item, text, sizeof text); }, [=] { PDBookmarkGetIndent(item); },
            [=] { UseAction(PDBookmarkGetAction(item), doc); },
            [=] { PDBookmarkSetOpen(item, !PDBookmarkIsOpen(item)); },
            [=] { PDBookmarkGetItemRelative(item, -3); }, [=] { PDBookmarkGetNextInSeq(item); });
}

void UseOutline(PDDoc* doc) {
    PDDocReadAheadBookmarks(doc);
    const PDBookmark root = PDDocGetBookmarkRoot(doc);
    TryFirstOf(PDBookmarkGetCount(root), [=](int32_t i) { UseBookmark(PDBookmarkGetItemPriv(doc, i), doc); });
    PDBookmarkGetByTitle(root, "none", 4, -1);
}

void UseBead(PDBead bead, PDDoc* doc) {
    FixedRect rect;
    TryEach([&] { PDBeadGetRect(bead, &rect); }, [=] { PDBeadGetIndex(PDBeadGetPrev(bead)); },
            [=] { PDPageRelease(PDBeadAcquirePage(bead, doc)); });
}

void UseArticles(PDDoc* doc) {
    PDDocReadAheadThreads(doc);
    TryFirstOf(PDDocGetNumThreads(doc), [=](int32_t i) {
        const PDThread thread = PDDocGetThread(doc, i);
        PDThreadGetInfo(thread, "Title", text, sizeof text);
        PDThreadGetNumBeads(thread);
        UseBead(PDThreadGetFirstBead(thread), doc);
    });
    if (PDDocNeedUpdatePageRefsToBeads(doc)) PDDocCreateAllPageRefsToBeads(doc);
    PDDocCreateAllBeadRefsToThreads(doc);
}

void UseAnnotation(PDAnnot annot, PDDoc* doc) {
    PDColorSpec color;
    PDTimeRec date;
    PDLinkBorder border;
    TryEach([&] { PDAnnotGetColor(annot, &color); }, [&] { PDAnnotGetDate(annot, &date); },
            [&] { PDAnnotGetTitle(annot, text, sizeof text); }, [&] { PDLinkAnnotGetBorder(annot, &border); },
            [&] { PDTextAnnotGetContents(annot, text, sizeof text); },
            [&] { UseAction(PDLinkAnnotGetMouseAction(annot, atom::U), doc); });
}

void UseThumbnail(PDPage* page) {
    const std::unique_ptr<PDThumb, decltype(&PDThumbRelease)> thumb(PDPageAcquireThumb(page), PDThumbRelease);
    if (thumb) PDThumbDraw(thumb.get(), TestPort(40, 40).port);
}

} // namespace

void UseNavigation(PDDoc* doc) {
    TryEach([=] { PDDocGetInfo(doc, "Title", text, sizeof text); },
            [=] { PDDocGetID(doc, 0, text, sizeof text); }, [=] { PDDocGetPageMode(doc); },
            [=] { PDDocGetLayoutMode(doc); }, [=] { UseAction(PDDocGetOpenAction(doc), doc); },
            [=] { UseOutline(doc); }, [=] { UseArticles(doc); });
}

void UsePageMarks(PDPage* page) {
    PDDoc* doc = PDPageGetDoc(page);
    TryEach([=] { UseThumbnail(page); }, [=] { PDPageGetDuration(page); },
            [=] { PDTransGetDuration(PDPageGetTransition(page)); });
    TryFirstOf(PDPageGetNumBeads(page), [=](int32_t i) { UseBead(PDPageGetBead(page, i), doc); });
    TryFirstOf(PDPageGetNumAnnots(page), [=](int32_t i) { UseAnnotation(PDPageGetAnnot(page, i), doc); });
}
