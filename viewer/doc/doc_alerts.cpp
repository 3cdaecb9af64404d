// Shows the errors of a document, and checks its permissions.
//
// A file of a later version than PDF 1.2 may cause a warning on every page. So the user can choose to see no
// more warnings about this file.
#include "docmodel/pages/page_problem.h"
#include "docmodel/security/security.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/calls.h"
#include "viewer/base/texts.h"
#include "viewer/doc/lifetime.h"
#include "viewer/page/page_view.h"
#include "viewer/view/window.h"

#include <algorithm>

using namespace viewer;

namespace {

bool IsWarning(RTErrorCode code) { return RTErrorSeverity(code) == kSeverityContent; }
bool IsSilenced(UIDoc* doc, RTErrorCode code) {
    return IsWarning(code) && PDDocGetFlags(doc->pdDoc) & kDocSilent;
}

// Whether the document's window is hidden. Such a document has normally been opened only to be printed, and
// is closed after that.
bool IsHidden(UIDoc* doc) {
    UIWindow* window = UIDocGetUIWindow(doc);
    return window && !UIWindowIsVisible(window);
}

// Asks the user whether to hide further warnings about the document, and returns the answer. Returns false
// without asking if the document is of PDF 1.2 or earlier, or if its window is hidden.
bool OfferSilence(UIDoc* doc) {
    if (!(PDDocGetFlags(doc->pdDoc) & (kDocNewerMajor | kDocNewerMinor))) return false;
    if (IsHidden(doc)) return false;
    const DocWatch watch(doc);
    if (!UIDocAlertConfirmCode2(doc, kTextOfferSilence, kTextYes, kTextNo)) return false;
    if (watch) PDDocSetFlags(doc->pdDoc, kDocSilent);
    return true;
}

struct Problem {
    RTErrorCode code;
    char text[80];
};

// Returns the problems of the document and removes them from its list. Call this before showing any of them,
// because pages that are drawn during an alert can add new problems.
std::vector<Problem> TakeProblems(PDDoc* pdDoc) {
    std::vector<Problem> problems(size_t(PDDocGetNumErrors(pdDoc)));
    for (int32_t i = 0; Problem & problem : problems)
        PDDocGetNthError(pdDoc, i++, &problem.code, problem.text, sizeof problem.text);
    PDDocClearErrors(pdDoc);
    return problems;
}

// Tells the user why the current page can't be read, and is therefore blank. A truncated file can have
// hundreds of such pages, so each reason is shown only once. Does nothing if the document's window is hidden,
// because a print job itself tells of blank pages.
void ExplainBlankPage(UIDoc* doc) {
    if (IsHidden(doc)) return;
    PDPage* page = doc->pageView ? UIPageViewGetPage(doc->pageView) : nullptr;
    const RTErrorCode reason = page ? ReasonOf(doc, Guarded([&] { return PDPageGetReadError(page); })) : 0;
    if (!reason || std::ranges::count(doc->blankPageReasons, reason)) return;
    doc->blankPageReasons.push_back(reason);
    const AlertDocument owner(doc);
    UIAlertError(kAlertContextDrawing, reason);
}

} // namespace

int32_t UIDocAlert(UIDoc* doc, int32_t icon, const char* text, const char* button1, const char* button2,
                   const char* button3, RTBool beep) {
    const AlertDocument owner(doc);
    return UIAlert(icon, text, button1, button2, button3, beep);
}

void UIDocAlertNote(UIDoc* doc, const char* text) {
    const AlertDocument owner(doc);
    UIAlertNote(text);
}

RTBool UIDocAlertConfirm(UIDoc* doc, const char* text) {
    const AlertDocument owner(doc);
    return UIAlertConfirm(text);
}

void UIDocAlertNoteCode(UIDoc* doc, TextId text) {
    const AlertDocument owner(doc);
    UIAlertNoteCode(text);
}

RTBool UIDocAlertConfirmCode(UIDoc* doc, TextId text) {
    const AlertDocument owner(doc);
    return UIAlertConfirmCode(text);
}

RTBool UIDocAlertConfirmCode2(UIDoc* doc, TextId text, TextId button1, TextId button2) {
    const AlertDocument owner(doc);
    return UIAlertConfirmCode2(text, button1, button2);
}

void UIDocAlertNoteCodeAndString(UIDoc* doc, RTErrorCode code, const char* text) {
    const AlertDocument owner(doc);
    UIAlertNoteCodeAndString(code, text);
}

void UIDocAlertMissing(UIDoc* doc, TextId format, RTAtom name) {
    const AlertDocument owner(doc);
    UIAlertMissing(format, name);
}

int32_t UIDocAlertCouldNotOpenFile(UIDoc* doc, LumObj fileSpec, RTWord first, RTWord second) {
    const AlertDocument owner(doc);
    return UIAlertCouldNotOpenFile(fileSpec, first, second);
}

void UIDocAlertError(UIDoc* doc, uint8_t context, RTErrorCode code) {
    if (!doc || !doc->pdDoc || doc->dead) return;
    code = ReasonOf(doc, code);
    if (!code || RTErrorSeverity(code) == kSeveritySilent || IsSilenced(doc, code)) return;
    const DocWatch watch(doc);
    {
        const AlertDocument owner(doc);
        UIAlertError(context, code);
    }
    if (watch && IsWarning(code)) OfferSilence(doc);
}

void UIDocReportPDErrors(UIDoc* doc) {
    // While a document is being printed, the problems stay in the list. They are shown after the print job.
    if (!UIDocGetPDDoc(doc) || UIAppIsPrinting()) return;
    const DocWatch watch(doc);
    std::vector<Problem> problems = TakeProblems(doc->pdDoc);
    if (!problems.empty() && IsOutdated(doc) && ReasonOf(doc, problems[0].code) != problems[0].code)
        problems.clear();
    if (problems.empty()) return ExplainBlankPage(doc);
    bool offered = false;
    for (const Problem& problem : problems) {
        if (!watch) return;
        if (IsSilenced(doc, problem.code)) continue;
        UIDocAlertNoteCodeAndString(doc, problem.code, problem.text);
        if (!watch || offered || !IsWarning(problem.code)) continue;
        if (OfferSilence(doc)) return;
        offered = true;
    }
}

RTBool UIDocCheckPermission(UIDoc* doc, int32_t permissions) {
    if (doc->openParams.readOnly && (permissions == kMayChange || permissions == kMayAnnotate)) return false;
    return (PDDocGetPermissions(doc->pdDoc) & permissions) == permissions;
}

RTBool UIDocDoCheckPermission(UIDoc* doc, int32_t permissions) {
    if (UIDocCheckPermission(doc, permissions)) return true;
    // Do not call UIDocAlertError here. It would show nothing if the user has silenced the document's
    // warnings.
    const AlertDocument owner(doc);
    if (!doc->dead) UIAlertError(kAlertContextPlain, kErrorNotPermitted);
    return false;
}
