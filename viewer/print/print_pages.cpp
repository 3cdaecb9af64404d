// Goes through the pages of a print job, and finds the procedure sets that they need.
#include "docmodel/errors.h"
#include "docmodel/navigation/annotations.h"
#include "docmodel/security/security.h"
#include "objects/containers.h"
#include "print/print.h"
#include "support/files/host_files.h"
#include "support/notifications.h"
#include "viewer/base/alerts.h"
#include "viewer/print/print_client.h"

#include <set>
#include <utility>
#include <vector>

namespace {

// Turns kLastPage into a real index. Pages count from 0, so a document of 5 pages gives 4. Any
// other value is returned as it is, without a check against the number of pages.
int32_t LastPageOf(const UIPrintClient* client) {
    return client->lastPage == kLastPage ? PDDocGetNumPages(client->doc) - 1 : client->lastPage;
}

// Collects the procedure sets that pages declare in their resources. Resources may be nested to any depth,
// and may contain themselves. So the search uses a list instead of recursion, and reads each object once.
class ProcSetScan {
public:
    explicit ProcSetScan(UIPrintProcSets* needed) : needed_(*needed) {}

    // imageI stands for all image sets, because Need never sets it without also setting imageC,
    // imageB and image.
    bool IsComplete() const { return needed_.pdf && needed_.text && needed_.imageI; }

    // Searches one page and adds to what earlier pages have set. The set pdf is needed even if the
    // page declares nothing. Once all sets are known, the loop stops and leaves the rest of the
    // list unread.
    void AddPage(PDPage* page) {
        needed_.pdf = true;
        waiting_ = {PDPageGetLumResources(page)};
        for (int32_t i = 0, count = PDPageGetNumAnnots(page); i < count; i++)
            if (LumObj form; PDAnnotGetAppearance(PDPageGetAnnot(page, i), &form)) AddUser(form);
        while (!waiting_.empty() && !IsComplete()) {
            const LumObj next = waiting_.back();
            waiting_.pop_back();
            if (LumObjIs(next, kLumDict) && IsNew(next)) Scan(next);
        }
    }

private:
    // Also marks the object as seen, so a second call with the same indirect object returns false.
    // Direct objects have no ID to remember and count as new. The search still ends, because a
    // cycle has to pass through an indirect object.
    bool IsNew(LumObj object) {
        return !LumObjIsIndirect(object) || seen_.insert(LumObjGetID(object)).second;
    }

    // Adds the resources of `user`, which is a font, form or pattern, to the list of resources to be
    // searched.
    void AddUser(LumObj user) {
        // This comes before `user` is replaced by the stream's dictionary, so that the ID of the
        // stream itself is recorded.
        if (!IsNew(user)) return;
        if (LumObjIs(user, kLumStream)) user = LumStreamDict(user);
        if (LumObjIs(user, kLumDict)) waiting_.push_back(LumDictGet(user, atom::Resources));
    }

    void Scan(LumObj resources) {
        for (const RTAtom category : {atom::Font, atom::XObject, atom::Pattern}) {
            const LumObj users = LumDictGet(resources, category);
            if (LumObjIs(users, kLumDict) && IsNew(users))
                LumForEach(users, [&](LumObj, LumObj user) { AddUser(user); });
        }
        const LumObj names = LumDictGet(resources, atom::ProcSet);
        if (!LumObjIs(names, kLumArray)) return;
        for (int32_t i = 0; i < LumArrayLength(names); i++) Need(LumArrayGet(names, i));
    }

    // The cases fall through from the largest image set to the smallest. ImageC, for example, sets
    // imageC, imageB and image, but not imageI, so the search goes on. An array element that is
    // not a name becomes kNoAtom and is treated like an unknown name.
    void Need(LumObj name) {
        switch (LumObjIs(name, kLumName) ? LumNameValue(name) : kNoAtom) {
        case atom::PDF: break;
        case atom::Text: needed_.text = true; break;
        default: needed_.text = true; [[fallthrough]]; // unknown name: all sets are needed
        case atom::ImageI: needed_.imageI = true; [[fallthrough]];
        case atom::ImageC: needed_.imageC = true; [[fallthrough]];
        case atom::ImageB: needed_.imageB = needed_.image = true; break;
        }
    }

    UIPrintProcSets& needed_;
    std::vector<LumObj> waiting_;
    // The IDs of indirect objects already read. They are kept from page to page, so resources that
    // pages share are read once per scan.
    std::set<int32_t> seen_;
};

void Call(UIPrintProc procedure, UIPrintClient* client) {
    if (procedure) procedure(client);
}

void PrintPage(UIPrintClient* client) {
    Call(client->beforePage, client);
    client->page = PDDocAcquirePage(client->doc, client->pageIndex);
    // Releases the page on every way out, also when a callback raises an error.
    const AtExit release([=] { PDPageRelease(std::exchange(client->page, nullptr)); });
    Call(client->beginPage, client);
    // Returning before the first broadcast keeps the two broadcasts paired.
    if (client->canceled) return;
    PDDocWillPrintPageBROADCAST(client->doc, client->pageIndex, client->stm);
    // The error is held back until the second broadcast has reported it, and is then raised again.
    // PrintJob does the same for the whole job.
    const RTErrorCode error = RTTry([=] { Call(client->emitPage, client); });
    PDDocDidPrintPageBROADCAST(client->doc, client->pageIndex, client->stm, error);
    if (error) Raise(error);
    if (!client->canceled) Call(client->endPage, client);
}

void PrintEachPage(UIPrintClient* client) {
    for (client->pageIndex = client->firstPage; client->pageIndex <= client->lastPage && !client->canceled;
         client->pageIndex++) {
        // The loop condition has just found `canceled` false, so this assignment cannot undo an
        // earlier cancellation.
        client->canceled = (RTFileGetStatus(PDDocGetFile(client->doc)) & kStatusAborted) ||
                           (client->cancelTest && client->cancelTest(client));
        RTFileRequireIntact(PDDocGetFile(client->doc));
        if (!client->canceled) PrintPage(client);
    }
    RTFileRequireIntact(PDDocGetFile(client->doc));
}

void PrintJob(UIPrintClient* client) {
    if (!(PDDocGetPermissions(client->doc) & kMayPrint)) Raise(kErrorNoPermission);
    if (client->write) client->stm = RTProcStmWrOpen(client->write, reinterpret_cast<RTWord>(client));
    // Must come before the broadcasts and PrintEachPage, which use lastPage as a plain index.
    client->lastPage = LastPageOf(client);
    UIGetNeededProcSets(client);
    Call(client->beginDocument, client);
    PDDocWillPrintPagesBROADCAST(client->doc, client->firstPage, client->lastPage, client->psLevel,
                                 client->notificationOption);
    const RTErrorCode error = RTTry([=] { PrintEachPage(client); });
    PDDocDidPrintPagesBROADCAST(client->doc, client->firstPage, client->lastPage, error);
    if (error) Raise(error);
    if (!client->canceled) Call(client->endDocument, client);
}

} // namespace

void UIPrintPages(UIPrintClient* client) {
    const RTErrorCode error = RTTry([=] { PrintJob(client); });
    // The stream is closed even if the job has failed. If both fail, the alert shows the error of
    // the job.
    const RTErrorCode closing = client->stm ? RTStmClose(std::exchange(client->stm, nullptr)) : 0;
    if (error || closing) UIAlertError(kAlertContextPrinting, error ? error : closing);
}

void UIGetNeededProcSets(UIPrintClient* client) {
    client->needed = {};
    ProcSetScan scan(&client->needed);
    // Each page is released at the end of its step. An empty range leaves all sets false.
    for (int32_t index = client->firstPage; index <= LastPageOf(client) && !scan.IsComplete(); index++)
        scan.AddPage(PDPagePtr(PDDocAcquirePage(client->doc, index)).get());
}
