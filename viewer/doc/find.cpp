/*
 * Searches a document for text or for the next text note, and selects and shows what it finds.
 * UIDocDoFind stores the text and flags in `last`, which all documents share; NextHit then runs
 * the search and SelectHit selects the result. After a hit, two listeners watch for a new text
 * selection in that document or a change of the front document, and either makes the next search
 * begin afresh. During a search, questions and messages go through procedure tables that
 * InstallFindProcs gives to a document, with the document itself as client data.
 */
#include "viewer/doc/find.h"

#include "docmodel/navigation/annotations.h"
#include "docmodel/text/text_select.h"
#include "support/atom.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/calls.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/guards.h"
#include "viewer/base/quoted.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/doc/lifetime.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/page/page_view.h"
#include "viewer/view/view.h"

#include <utility>

using namespace viewer;

namespace {

struct {
    std::string text; // in the system's encoding
    uint32_t flags = 0;
    // True while the next search may continue from the last hit. UIDlgFindAgain refuses to search
    // by itself when this is false.
    bool findAgain = false;
    const UIDoc* watched = nullptr; // the document in which the last hit is selected
} last;

// --- When a search begins afresh -------------------------------------------------------------------

void StartAfresh();

void OnSelection(UIDoc* doc, RTAtom type, RTWord, RTWord) {
    if (doc == last.watched && type == atom::Text) StartAfresh();
}

void OnFrontDoc(UIDoc*, RTWord) { StartAfresh(); }

// Registers or unregisters the listeners only on a change between null and a document. Moving from
// one document to another just replaces the pointer, so the listeners are not registered twice.
void Watch(const UIDoc* doc) {
    const bool wasWatching = std::exchange(last.watched, doc) != nullptr;
    if (wasWatching == (doc != nullptr)) return;
    const auto change = doc ? UIExtensionMgrRegisterNotification : UIExtensionMgrUnregisterNotification;
    change(kUIDocDidSetSelection, gRTExtension, UIListener<kUIDocDidSetSelection>(OnSelection), 0);
    change(kUIAppFrontDocDidChange, gRTExtension, UIListener<kUIAppFrontDocDidChange>(OnFrontDoc), 0);
}

void StartAfresh() {
    last.findAgain = false;
    Watch(nullptr);
}

// --- What a search tells the user --------------------------------------------------------------------

// Returns the searched document, or null if it was closed meanwhile.
UIDoc* Searched(RTWord clientData) {
    auto* doc = FromWord<UIDoc*>(clientData);
    return IsOpenDoc(doc) ? doc : nullptr;
}

// Here atom::Text is the subtype of a note, whereas in OnSelection it is the type of a text
// selection.
const PDAnnot* SelectedNote(UIDoc* doc) {
    const auto* annot = FromWord<const PDAnnot*>(UIDocGetSelectionByType(doc, atom::Annotation));
    return annot && PDAnnotIsValid(*annot) && PDAnnotGetSubtype(*annot) == atom::Text ? annot : nullptr;
}

void UIDocFindSetPageButton(int32_t page, RTWord doc) {
    if (UIPageView* pageView = UIDocGetPageView(Searched(doc))) UIPageViewSetPageButton(pageView, page, true);
}

RTBool UIDocFindConfirmContinue(RTBool backward, RTWord doc) {
    const std::string question = Text(backward ? kTextWrapToEnd : kTextWrapToStart);
    // UIDocDoFind has set the wait cursor, which would be misleading while an alert waits for the
    // user.
    const CursorScope nobodyWaits(kCursorArrow);
    return question.empty() || UIDocAlertConfirm(Searched(doc), question.c_str());
}

void UIDocFindGoToPage(int32_t page, RTWord doc) {
    if (UIPageView* pageView = UIDocGetPageView(Searched(doc))) UIPageViewGoTo(pageView, page);
}

void UIDocFindReportNotFound(RTBool nothingFound, RTWord doc) {
    if (last.text.empty()) return;
    const CursorScope nobodyWaits(kCursorArrow);
    UIDocAlertNote(Searched(doc),
                   Format(Text(nothingFound ? kTextNotFound : kTextNoMoreHits), {Quoted(last.text)}).c_str());
}

void UIDocFindReportNoNote(RTBool nothingFound, RTWord clientData) {
    UIDoc* doc = Searched(clientData);
    // Nothing is said when nothingFound is false. If the search comes back to the selected note,
    // UIDocFindNextTextNote tells the user itself.
    if (doc && nothingFound) UIDocAlertNoteCode(doc, SelectedNote(doc) ? kTextNoOtherNotes : kTextNoNotes);
}

// Documents keep a pointer to this table, not a copy, so it must outlive them.
const UIDocFindClientProcs textProcs = {
    .reportPage = UIDocFindSetPageButton,
    .askWrap = UIDocFindConfirmContinue,
    .foundAtPage = UIDocFindGoToPage,
    .searchEnded = UIDocFindReportNotFound,
};

const UIDocFindClientProcs noteProcs = {
    .reportPage = UIDocFindSetPageButton,
    .askWrap = UIDocFindConfirmContinue,
    .foundAtPage = UIDocFindGoToPage,
    .searchEnded = UIDocFindReportNoNote,
};

// --- Searching -----------------------------------------------------------------------------------------

UIFind* FindState(UIDoc* doc) {
    if (!doc->find.state) doc->find.state = UIFindCreate(doc);
    return doc->find.state;
}

int32_t StartPage(UIPageView* pageView) {
    PDTextSelect* selection = UIPageViewGetTextSelection(pageView);
    return selection ? PDTextSelectGetPage(selection) : UIPageViewGetPageNum(pageView);
}

PDTextSelect* NextHit(UIDoc* doc) {
    UIFind* find = FindState(doc);
    const int32_t page = StartPage(doc->pageView);
    // The search continues only if the find state is still on the start page. After a hit on page
    // 4, scrolling to page 7 changes nothing while the hit stays selected, because StartPage still
    // returns 4. Without a selection, the search is reset to page 7.
    if (!last.findAgain || UIFindGetPageNum(find) != page) UIFindReset(find, page);
    // This is a copy, because another search may change last.text while an alert is open.
    const std::string text = last.text;
    const auto& with = doc->find;
    return UIFindText(find, text.c_str(), last.flags, with.textProcs, with.textData, 0, 0, with.cancel,
                      with.cancelData);
}

void SelectHit(UIDoc* doc, PDTextSelect* hit) {
    const DocWatch watch(doc);
    UIPageViewSetTextSelection(doc->pageView, hit);
    if (!watch) return; // a plug-in has opened another document in the window
    // This must follow the selection of the hit. If the document was being watched already, that
    // selection can itself reach OnSelection, which ends the watch and clears findAgain.
    Watch(doc);
    last.findAgain = true;
    UIPageViewShowTextSelection(doc->pageView);
}

} // namespace

RTBool UIDocDoFind(UIDoc* doc, uint32_t flags, const char* text) {
    if (!text || !*text || !UIDocGetPageView(doc) || !UIDocCanChangeSelection(doc)) return false;
    if (flags != last.flags || text != last.text) last.findAgain = false;
    last.flags = flags;
    // `text` may point into last.text, as it does when UIDocDoFindAgain calls, so a separate
    // string is built first.
    last.text = std::string(text);

    const DocWatch watch(doc);
    UISysSetCursorID(kCursorWait, true);
    PDTextSelect* hit = nullptr;
    // Errors are caught here so that the cursor and the page button are put right in any case.
    const RTErrorCode error = RTTry([&] {
        hit = NextHit(doc);
        if (hit) SelectHit(doc, hit);
    });
    UISysSetCursorID(kCursorArrow, true);
    UIDocAlertError(watch.Get(), kAlertContextPlain, error);
    // The search has used the page button to report its progress, so the button must return to the
    // current page.
    if (UIPageView* pageView = UIDocGetPageView(watch.Get()))
        UIPageViewSetPageButton(pageView, UIPageViewGetPageNum(pageView), true);
    return hit != nullptr;
}

// Repeats the last search, even one made in another document. Before the first search the text is
// empty, and UIDocDoFind returns false.
RTBool UIDocDoFindAgain(UIDoc* doc) { return UIDocDoFind(doc, last.flags, last.text.c_str()); }

RTBool UIAppGetFindAgainFlag() { return last.findAgain; }
void UIAppClearFindAgainFlag() { last.findAgain = false; }

RTBool UIDocFindNextTextNote(UIDoc* doc) {
    if (!doc->pageView) return false;
    std::optional<PDAnnot> current;
    const RTErrorCode error = RTTry([&] {
        // The note is copied, so that the search does not depend on a selection that may change
        // while an alert is open.
        if (const PDAnnot* note = SelectedNote(doc)) current = *note;
    });
    if (error) return false;

    // If several pages are visible, the selected note may be on another page than the current one.
    int32_t page = UIPageViewGetSelectedAnnotPageNum(doc->pageView);
    // With pages 3 and 4 visible and page 3 current, a selected note on page 4 is still the
    // starting point. Once page 4 is out of view, the search starts at the current page without a
    // note.
    if (!current || page < 0 || !UIPageViewPageNumIsVisible(doc->pageView, page)) {
        page = UIPageViewGetPageNum(doc->pageView);
        current.reset();
    }

    const DocWatch watch(doc);
    const auto& with = doc->find;
    PDAnnot next;
    const bool found = UIFindNextTextNote(doc->pdDoc, page, current ? &*current : nullptr, &next,
                                          with.noteProcs, with.noteData, with.cancel, with.cancelData);
    if (!found || !watch) return false;
    if (current && PDAnnotEqual(*current, next))
        UIDocAlertNoteCode(doc, kTextNoOtherNotes); // the search has come back to the selected note
    else if (UIDocSelectAnnot(doc, next) && watch)
        UIDocShowSelection(doc);
    return true;
}

// --- What a document keeps for its searches ----------------------------------------------------------------

void viewer::InstallFindProcs(UIDoc* doc) {
    RTWord cancelData = 0;
    const UICancelProc cancel = UIAppGetFindCancelProc(&cancelData);
    UIDocSetFindStuff(doc, &textProcs, ToWord(doc), &noteProcs, ToWord(doc), cancel, cancelData);
}

void UIDocSetFindStuff(UIDoc* doc, const UIDocFindClientProcs* procs, RTWord clientData,
                       const UIDocFindClientProcs* procsForNotes, RTWord noteData, UIFindCancelTest cancel,
                       RTWord cancelData) {
    // The find state is kept, so new procedures do not make the document lose its place in the
    // search.
    doc->find = {doc->find.state, procs, clientData, procsForNotes, noteData, cancel, cancelData};
}

void UIDocGetFindStuff(UIDoc* doc, UIFind** find, const UIDocFindClientProcs** procs, RTWord* clientData,
                       UIFindCancelTest* cancel, RTWord* cancelData, uint32_t* flags, const char** text) {
    if (find) *find = Guarded([&] { return FindState(doc); });
    if (procs) *procs = doc->find.textProcs;
    if (clientData) *clientData = doc->find.textData;
    if (cancel) *cancel = doc->find.cancel;
    if (cancelData) *cancelData = doc->find.cancelData;
    if (flags) *flags = last.flags;
    // The pointer leads into last.text, so it is good only until another search changes the text.
    if (text) *text = last.text.empty() ? nullptr : last.text.c_str();
}

UIDialogResult UIDlgFind(UIDoc* doc, RTWord findRecord, int16_t option) {
    return viewer::ShowFindDialog(doc && UIDocIsExternal(doc), doc, findRecord, option);
}

UIDialogResult UIDlgFindAgain(UIDoc* doc) {
    // A server that gives a result settles the matter, and the built-in search is not tried.
    if (const auto result = viewer::FindAgainByServer(doc)) return *result;
    if (!doc || !UIAppGetFindAgainFlag()) return kDialogRefused;
    // Move the focus before the search, because this stores what the user is typing into a form field. If
    // that happened after the search, the hit could select the wrong words.
    if (doc->pageView) UIViewSetFocus(UIPageViewGetUIView(doc->pageView));
    // The result is ignored: kDialogOK means that a search was made, not that it found anything.
    UIDocDoFindAgain(doc);
    return kDialogOK;
}
