// Writes a print job: selects the pages, and surrounds each with comments, save and restore, and calls of the
// client.
#include "content/work_limit.h"
#include "print/job/header.h"
#include "print/job/setup.h"
#include "support/notifications.h"

#include <utility>

const PDPrintParams PDPrintDefaultParams;

namespace print {
namespace {

using Ranges = std::vector<PDPrintPageRange>;

// --- Ranges ------------------------------------------------------------------------------

int32_t StepOf(const PDPrintPageRange& range) { return range.which == kPrintEveryPage ? 1 : 2; }

// Returns the ranges of pages to be printed, except for empty ones. If only odd or even pages are wanted,
// each range begins and ends with such a page. If `eps` is set, returns only the first page of the first
// range that is not empty. This range is then reduced to this page in `params`, too.
Ranges RangesToPrint(PDPrintParams& params, int32_t pageCount) {
    PDPrintPageRange all;
    const bool isGiven = params.ranges && params.rangeCount >= 1;
    Ranges ranges;
    for (PDPrintPageRange& given :
         std::span(isGiven ? params.ranges : &all, isGiven ? size_t(params.rangeCount) : 1)) {
        PDPrintPageRange range = given;
        range.first = std::clamp(range.first, 0, pageCount);
        if (range.last < 0 || range.last >= pageCount) range.last = pageCount - 1;
        if (range.which == kPrintOddPages || range.which == kPrintEvenPages) {
            const int32_t unwanted = range.which == kPrintOddPages ? 1 : 0; // the indices count from 0
            range.first += range.first % 2 == unwanted;
            range.last -= range.last % 2 == unwanted;
        }
        if (range.last < range.first) continue;
        if (params.eps) return {given = {range.first, range.first, range.which}};
        range.last -= (range.last - range.first) % StepOf(range);
        ranges.push_back(range);
    }
    return ranges;
}

std::vector<int32_t> PagesOf(const Ranges& ranges) {
    std::vector<int32_t> pages;
    for (const PDPrintPageRange& range : ranges)
        for (int32_t page = range.first; page <= range.last; page += StepOf(range)) pages.push_back(page);
    return pages;
}

// --- The job -------------------------------------------------------------------------------

// The destination of a job. The written bytes count toward a work limit, because a small file can show one
// image any number of times.
class Output {
public:
    explicit Output(PDPrintClient* client) : client_(client), decoding_(&work_) {
        work_.Begin(PDDocGetFile(client->doc));
    }

    // Returns a stream that passes its data to `procedure` of the client. Returns null if the client does not
    // have this procedure.
    template <auto procedure> RTStmPtr Open() {
        const auto write = [](void* bytes, int32_t length, RTWord data) {
            auto* output = reinterpret_cast<Output*>(data);
            output->work_.Spend(PDWorkLimit::OfPrintedBytes(length));
            return (output->client_->*procedure)(bytes, length, output->client_);
        };
        return RTStmPtr(client_->*procedure ? RTProcStmWrOpen(write, reinterpret_cast<RTWord>(this))
                                            : nullptr);
    }

private:
    PDPrintClient* const client_;
    PDWorkLimit work_;
    const PDDecodingWork decoding_; // limits the decoding that does not belong to a single page
};

class Job {
public:
    Job(PDPrintClient* client, Ranges ranges, std::vector<int32_t> pages)
        : client_(client), doc_(client->doc), params_(*client->params), ranges_(std::move(ranges)),
          pages_(std::move(pages)), output_(client), held_(output_.Open<&PDPrintClient::write>()),
          stm_(held_.get()), survey_(client, pages_) {}

    void Print() {
        if (client_->jobBegin)
            client_->jobBegin(ranges_.data(), RangeCount(), stm_, survey_.tree.get(), client_);
        if (HasComments()) WriteHeader(stm_, *client_, survey_, pages_);
        if (params_.emitPostScript) WriteSetup();
        for (const PDPrintPageRange& range : ranges_) PrintRange(range);
        if (!canceled_ && client_->jobEnd) client_->jobEnd(stm_, client_);
        if (HasComments()) PSPrintf(stm_, "%%%%Trailer\n%%%%EOF\n");
        if (stm_) Flush(stm_);
    }

private:
    int32_t RangeCount() const { return int32_t(ranges_.size()); }
    bool HasComments() const { return params_.emitPostScript && params_.dscComments; }
    bool HasPageComments() const { return HasComments() && !params_.eps; }
    bool SavesPages() const { return params_.savePerPage && !params_.eps; }
    bool IsScaled() const { return params_.scale > 0 && params_.scale != 100; }

    void WriteScale(RTStm* stm) const {
        const Fixed factor = FloatToFixed(params_.scale / 100);
        if (IsScaled()) PSPrintf(stm, "%f %f scale\n", factor, factor);
    }

    void WriteSetup() {
        const RTStmPtr own = output_.Open<&PDPrintClient::setupWrite>();
        RTStm* stm = own ? own.get() : stm_;
        Flush(stm_);
        if (HasComments()) PSPrintf(stm, "%%%%BeginProlog\n%%%%EndProlog\n%%%%BeginSetup\n");
        if (!client_->setupBegin || client_->setupBegin(ranges_.data(), RangeCount(), stm, client_)) {
            WriteDocumentDefinitions(stm, client_, survey_);
            WriteScale(stm);
        }
        PDDocWillPrintDocBROADCAST(doc_, stm, params_.languageLevel);
        if (client_->setupEnd) client_->setupEnd(stm, client_);
        if (HasComments()) PSPrintf(stm, "\n%%%%EndSetup\n");
        Flush(stm);
    }

    void PrintRange(const PDPrintPageRange& range) {
        PDDocWillPrintPagesBROADCAST(doc_, range.first, range.last, params_.languageLevel,
                                     params_.binaryData);
        const RTErrorCode error = RTTry([&] {
            for (int32_t index = range.first; index <= range.last; index += StepOf(range)) {
                if (client_->cancel && client_->cancel(client_)) return void(canceled_ = true);
                PrintPage(index, &range == &ranges_.back() && index == range.last);
            }
        });
        PDDocDidPrintPagesBROADCAST(doc_, range.first, range.last, error);
        if (error) Raise(error);
    }

    void PrintPage(int32_t index, bool isLast) {
        if (client_->pageStarting) client_->pageStarting(index, client_);
        const PDPagePtr page(PDDocAcquirePage(doc_, index));
        if (PDDocUseQuorvane(doc_)) PDDocReadAheadPages(doc_, index, 1);
        if (client_->pageBegin) client_->pageBegin(stm_, index, survey_.tree.get(), client_);
        if (params_.emitPostScript) {
            WritePage(page.get(), index);
        } else if (client_->pageReplacement) {
            client_->pageReplacement(stm_, index, page.get(), client_);
        }
        if (client_->pageEnd) client_->pageEnd(stm_, index, isLast, client_);
    }

    void WritePage(PDPage* page, int32_t index) {
        // Each page has its own work limit. Hundreds of pages can have the same large background, and would
        // exceed a common limit.
        PDWorkLimit work;
        work.Begin(PDDocGetFile(doc_));
        const PDDecodingWork decoding(&work);
        PDContentPtr content(PDPageAcquireContent(page));
        Survey::Scope scope;
        scope.usage.AddPage(page, content.get(), params_.annotations);
        survey_.page = &scope;
        const AtExit forget([this] { survey_.page = nullptr; });

        BeginPage(page, index);
        const bool wantsDefinitions = !client_->pageSetup || client_->pageSetup(stm_, index, client_);
        LateProcSets lateSets(stm_, client_, survey_);
        if (wantsDefinitions)
            WritePageDefinitions(stm_, client_, survey_, index, PDContentBeginReplay(content.get()));
        if (HasPageComments()) PSPrintf(stm_, "%%%%EndPageSetup\n");
        if (client_->pageReplacement) {
            content.reset();
            client_->pageReplacement(stm_, index, page, client_);
        } else {
            PDDocWillPrintPageBROADCAST(doc_, index, stm_);
            const RTErrorCode error =
                RTTry([&] { PDPageEmitPS(page, stm_, content.get(), &params_, survey_.tree.get()); });
            PDDocDidPrintPageBROADCAST(doc_, index, stm_, error);
            if (error) Raise(error);
        }
        lateSets.Leave();
        EndPage();
    }

    void BeginPage(PDPage* page, int32_t index) {
        pagesWritten_++;
        if (HasPageComments()) {
            PSPrintf(stm_, "%%%%Page: %d %d\n", index + 1, pagesWritten_);
            WritePlateColor(PDPageGetLumObj(page));
            PSPrintf(stm_, "%%%%BeginPageSetup\n");
        }
        if (params_.setPageSize && params_.languageLevel >= 2) {
            FixedRect box;
            params_.eps ? PDPageGetCropBox(page, &box) : PDPageGetMediaBox(page, &box);
            PSPrintf(stm_, "<</PageSize [%d %d]>> setpagedevice\n", FixedRound(box.right - box.left),
                     FixedRound(box.top - box.bottom));
            WriteScale(stm_); // setpagedevice has reset the matrix
        }
        if (SavesPages()) PSPrintf(stm_, "userdict /pgsave save put\n");
        EnterProcSets(stm_, params_);
    }

    void WritePlateColor(LumObj page) {
        const LumObj plate =
            LumObjIs(page, kLumDict) ? LumDictGetOfType(page, atom::PlateColor, kLumString) : LumObj();
        if (LumObjIsNull(plate)) return;
        PSWriteCString(stm_, "%%PlateColor: ");
        WriteCommentText(stm_, LumStringCopy(plate));
        PSWriteCRLF(stm_);
    }

    // The operator showpage resets the matrix, so gsave and grestore around it keep the scale.
    void EndPage() {
        LeaveProcSets(stm_, params_);
        if (SavesPages())
            PSPrintf(stm_, "userdict /pgsave get restore\n%s\n",
                     IsScaled() ? "gsave showpage grestore" : "showpage");
        if (HasPageComments()) PSPrintf(stm_, "%%%%PageTrailer\n%%%%EndPage\n");
    }

    PDPrintClient* const client_;
    PDDoc* const doc_;
    const PDPrintParams& params_;
    const Ranges ranges_;
    const std::vector<int32_t> pages_;
    Output output_;
    const RTStmPtr held_;
    RTStm* const stm_; // null if the client has no `write` procedure
    Survey survey_;
    int32_t pagesWritten_ = 0;
    bool canceled_ = false;
};

} // namespace
} // namespace print

void PDDocPrintPages(PDPrintClient* client) {
    if (!client || !client->params) Raise(kErrorBadParameter);
    PDPrintParams& params = *client->params;
    if (params.emitPostScript && (!client->write || !client->procSet || !client->downloadFont))
        Raise(kErrorBadParameter);
    print::Ranges ranges = print::RangesToPrint(params, PDDocGetNumPages(client->doc));
    if (ranges.empty()) return;
    if (params.separations) params.languageLevel = 1;

    std::vector<int32_t> pages = print::PagesOf(ranges);
    for (const int32_t page : pages) PDDocReadAheadPages(client->doc, page, 1);
    const RTErrorCode error = RTTry([&] { print::Job(client, std::move(ranges), std::move(pages)).Print(); });
    const bool isTooMuch = error == kErrorListFull || error == kContentTooMuchData;
    // Replace errors about too much data by kErrorFormTooLong, because its message advises the user to print
    // the pages as images.
    if (error) Raise(isTooMuch ? kErrorFormTooLong : error);
}
