// Changes the contents and resources of pages, and notifies listeners. The program itself does not use these
// functions.
#include "content/resources/doc_fonts.h"
#include "content/words/word_finder.h"
#include "docmodel/drawing/content_record.h"
#include "docmodel/drawing/page_cache.h"
#include "docmodel/pages/page_tree.h"
#include "docmodel/records.h"
#include "objects/containers.h"
#include "objects/copy.h"
#include "support/notifications.h"

namespace {

// Makes the next drawing use the changed contents of the page. Old compiled contents are released or, if a
// client still uses them, marked as outdated.
void Refresh(PDPage* page) {
    page->marks = {};
    if (!page->content || page->content->uses == 1) {
        PDPageDropContent(page);
        return;
    }
    page->content->isOutdated = true;
    page->content->marks = {};
    PDPageLoadAttributes(page);
}

// A change of a page. The constructor raises kErrorNoPermission if the document may not be changed. Call Done
// after the change to notify the listeners.
class PageChange {
public:
    PageChange(PDPage* page, int16_t kind)
        : page_(page), kind_(kind), index_(PageTreeGetPageObjNum(PDPageGetLumObj(page))) {
        PDDocCheckPermission(page->doc, kMayChange);
    }
    void Done() const {
        if (kind_ != kChangeAddResource) Refresh(page_);
        PDDocDidChangePagesBROADCAST(page_->doc, kind_, index_, index_, 0);
        PDDocVerifyWordFinder(page_->doc, kind_, index_, index_, 0);
    }

private:
    PDPage* page_;
    int16_t kind_;
    int32_t index_;
};

// Returns a dictionary `container`[`key`] that can be changed without affecting other pages. `dict` is the
// dictionary that the page has used so far, or null. If `dict` is inherited or an indirect object, other
// pages may use it, too. So a copy of `dict` is put into `container`.
LumObj Unshared(LumObj container, RTAtom key, LumObj dict) {
    const bool isInside = !LumObjIsNull(dict) && LumObjEqual(dict, LumDictGet(container, key));
    if (isInside && !LumObjIsIndirect(dict)) return dict;
    LumDoc* doc = LumObjGetDoc(container);
    const LumObj copy = LumNewDict(doc, false, 4);
    LumForEach(dict, [&](LumObj name, LumObj value) {
        LumDictPut(copy, LumNameValue(name), LumObjIsIndirect(value) ? value : LumObjCopyMe(value, doc));
    });
    LumDictPut(container, key, copy);
    return copy;
}

} // namespace

// --- Resources ------------------------------------------------------------------------------

void PDPageAddLumResource(PDPage* page, const char* category, const char* name, LumObj resource) {
    const PageChange change(page, kChangeAddResource);
    const RTAtom key = RTAtomFromString(category);
    const LumObj inherited = PDGetInheritedAttr(page->dict, atom::Resources);
    const LumObj resources = Unshared(page->dict, atom::Resources, inherited);
    LumDictPut(Unshared(resources, key, LumDictGet(resources, key)), RTAtomFromString(name), resource);
    change.Done();
}

RTBool PDPageRemoveLumResource(PDPage* page, const char* category, const char* name) {
    const PageChange change(page, kChangeRemoveResource);
    const RTAtom key = RTAtomFromString(category);
    const LumObj inherited = PDGetInheritedAttr(page->dict, atom::Resources);
    if (LumObjIsNull(inherited) || !LumDictKnown(inherited, key)) return false;
    const LumObj resources = Unshared(page->dict, atom::Resources, inherited);
    LumDictUnhook(Unshared(resources, key, LumDictGet(resources, key)), RTAtomFromString(name));
    change.Done();
    return true;
}

static RTBool RemoveEntry(PDPage* page, RTAtom key, int16_t kind) {
    const PageChange change(page, kind);
    if (!LumDictKnown(page->dict, key)) return false;
    LumDictUnhook(page->dict, key);
    change.Done();
    return true;
}

RTBool PDPageRemoveAllLumResources(PDPage* page) {
    return RemoveEntry(page, atom::Resources, kChangeRemoveResource);
}

// --- Contents ----------------------------------------------------------------------------------

RTBool PDPageRemoveLumContents(PDPage* page) {
    return RemoveEntry(page, atom::Contents, kChangeRemoveContents);
}

void PDPageAddLumContents(PDPage* page, LumObj contents) {
    const PageChange change(page, kChangeAddContents);
    LumDictPut(page->dict, atom::Contents, contents);
    change.Done();
}

void PDPageNotifyContentsDidChange(PDPage* page) { PDPageNotifyContentsDidChangeEx(page, true); }

void PDPageNotifyContentsDidChangeEx(PDPage* page, RTBool flag) {
    RTIgnoreErrors([=] {
        PDPageCacheFlushDoc(page->doc); // other pages may share the changed contents
        PDPageContentsDidChangeBROADCAST(page);
        PDPageContentsDidChangeExBROADCAST(page, flag);
        page->flags = 0;
        page->doc->pageFlags.erase(page->index);
        Refresh(page);
        PDDocContentsDidChange(page->doc->fonts);
        PDDocVerifyWordFinder(page->doc, kChangeAddContents, page->index, page->index, 0);
    });
}
