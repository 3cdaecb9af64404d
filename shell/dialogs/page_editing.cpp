// Dialogs for plug-ins that edit documents. The viewer itself has no commands for this.
#include "shell/dialogs/page_editing.h"

#include "platform/windows/controls/dialogs/message_box.h"
#include "shell/dialogs/dialog.h"
#include "shell/language.h"
#include "viewer/base/strings.h"

namespace shell {

namespace {

enum : uint32_t { kFirst = 107, kLast = 109, kPageCount = 110 };

// Replaces the placeholders in the text of a control by `arguments`. The dialog template supplies the text
// with the placeholders.
void FillIn(const DialogItem& item, std::initializer_list<viewer::FormatArgument> arguments) {
    item.SetLabel(viewer::Format(item.Text(), arguments));
}

void ShowPage(const DialogItem& spin, int32_t page, int32_t pageCount) {
    spin.SetSpinLimits(1, pageCount);
    spin.SetSpinValue(page + 1);
}

int32_t PageIn(const DialogItem& spin) { return std::max(spin.SpinValue(), 0) - 1; }

// A dialog with fields for a first and a last page. Their arrow buttons never make the first page greater
// than the last one.
class RangeDialog : public ShellDialog {
public:
    RangeDialog(int templateId, int32_t pageCount) : ShellDialog(templateId), pageCount_(pageCount) {}

    void SpinUp(uint32_t id) override { Spun(id); }
    void SpinDown(uint32_t id) override { Spun(id); }

    // Corrects only a number that is greater than the number of pages. A last page before the first one is
    // not corrected here, because the user may still be typing. For example, the field contains 1 before it
    // contains 15.
    void SpinChanged(uint32_t id) override {
        if (Item(id).SpinValue() > pageCount_) Item(id).SetSpinValue(pageCount_);
    }

protected:
    void ShowRange(int32_t first, int32_t last) {
        DialogPlace(this);
        FillIn(Item(kPageCount), {pageCount_});
        ShowPage(Item(kFirst), first, pageCount_);
        ShowPage(Item(kLast), last, pageCount_);
    }

    // Reads the numbers of the first and the last page from their fields. If they are not valid, shows a
    // message and returns false.
    bool ReadRange(int32_t* first, int32_t* last, TextId backwardText = kTextBackwardRange) {
        const int32_t from = PageIn(Item(kFirst)), to = PageIn(Item(kLast));
        if (from < 0 || from >= pageCount_) return Refuse(kFirst, kTextBadFirstPage, MB_ERROR), false;
        if (to < 0 || to >= pageCount_) return Refuse(kLast, kTextBadLastPage, MB_WARNING), false;
        if (to < from) return Refuse(kFirst, backwardText, MB_WARNING), false;
        *first = from, *last = to;
        return true;
    }

private:
    // Called after a press on an arrow button of the field `id`. The number of the first page must not be
    // higher than that of the last page. If it is, the field gets the number in the other field.
    void Spun(uint32_t id) {
        if (id != kFirst && id != kLast) return;
        const int32_t first = Item(kFirst).SpinValue(), last = Item(kLast).SpinValue();
        if (first > last && last >= 1) Item(id).SetSpinValue(id == kFirst ? last : first);
    }

    const int32_t pageCount_;
};

class RotateDialog : public RangeDialog {
public:
    explicit RotateDialog(UIRotatePagesRec* record)
        : RangeDialog(kTemplate, record->pageCount), record_(*record) {}

    void Init() override {
        ShowRange(record_.first, record_.first);
        Item(kSomePages).Check();
        Item(kFirst).Focus();
        Item(record_.clockwise ? kClockwise : kCounterclockwise).Check();
    }

    void ButtonClicked(uint32_t) override {
        for (uint32_t spin : {kFirst, kLast}) Item(spin).Enable(Item(kSomePages).Checked());
        record_.clockwise = Item(kClockwise).Checked();
    }

    void OK() override {
        if (Item(kAllPages).Checked())
            record_.first = 0, record_.last = record_.pageCount - 1;
        else if (!ReadRange(&record_.first, &record_.last))
            return;
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 2000;
    enum : uint32_t { kAllPages = 101, kClockwise = 102, kCounterclockwise = 104, kSomePages = 106 };

    UIRotatePagesRec& record_;
};

class InsertDialog : public ShellDialog {
public:
    explicit InsertDialog(UIInsertPagesRec* record) : ShellDialog(kTemplate), record_(*record) {}

    void Init() override {
        DialogPlace(this);
        FillIn(Item(kFileName), {record_.fileName});
        FillIn(Item(kPageCount), {record_.pageCount});
        ShowPage(Item(kPage), record_.page, record_.pageCount);
        Item(record_.after ? kAfter : kBefore).Check();
        for (const auto& [id, position] : kPositions) Item(id).Check(position == record_.position);
        ButtonClicked(kAtPage);
        Item(record_.after ? kAfter : kBefore).Focus();
    }

    void ButtonClicked(uint32_t) override { Item(kPage).Enable(Item(kAtPage).Checked()); }

    void OK() override {
        if (Item(kAtPage).Checked()) {
            const int32_t page = PageIn(Item(kPage));
            if (page < 0 || page >= record_.pageCount)
                return RefuseNumber(kPage, kTextPageNumber, 1, record_.pageCount);
            record_.page = page;
        }
        for (const auto& [id, position] : kPositions)
            if (Item(id).Checked()) record_.position = position;
        record_.after = Item(kAfter).Checked();
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 400;
    enum : uint32_t { kPage = 109, kFileName = 401, kAfter = 402, kAtPage = 408, kBefore = 900 };
    static constexpr std::pair<uint32_t, UIInsertPosition> kPositions[] = {
        {405, kInsertAtFirstPage}, {406, kInsertAtLastPage}, {kAtPage, kInsertAtPage}};

    UIInsertPagesRec& record_;
};

class ExtractDialog : public RangeDialog {
public:
    explicit ExtractDialog(UIExtractPagesRec* record)
        : RangeDialog(kTemplate, record->pageCount), record_(*record) {}

    void Init() override { ShowRange(record_.first, record_.first); }

    void OK() override {
        if (!ReadRange(&record_.first, &record_.last, kTextBadFirstPage)) return;
        record_.deleteAfterwards = Item(kDelete).Checked();
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 700;
    enum : uint32_t { kDelete = 702 };

    UIExtractPagesRec& record_;
};

// Asks for the range of pages to replace in the target document, and for the first of the source pages that
// replace them.
class ReplaceDialog : public RangeDialog {
public:
    explicit ReplaceDialog(UIReplacePagesRec* record)
        : RangeDialog(kTemplate, record->targetPageCount), record_(*record) {}

    void Init() override {
        FillIn(Item(kSourceName), {record_.sourceName});
        FillIn(Item(kTargetName), {record_.targetName});
        ShowPage(Item(kSourceFirst), record_.sourceFirst, record_.sourcePageCount);
        ShowRange(record_.targetFirst, record_.targetFirst);
    }

    void SpinChanged(uint32_t id) override {
        id == kSourceFirst ? ShellDialog::SpinChanged(id) : RangeDialog::SpinChanged(id);
        Item(kSourceLast)
            .SetText(
                viewer::Format(" %d %s %d ", {SourceLast() + 1, Text(kTextOf), record_.sourcePageCount}));
    }

    void OK() override {
        if (!ReadRange(&record_.targetFirst, &record_.targetLast)) return;
        record_.sourceFirst = PageIn(Item(kSourceFirst));
        record_.sourceLast = SourceLast();
        if (record_.sourceFirst < 0) return Refuse(kSourceFirst, kTextBadFirstPage, MB_ERROR);
        if (record_.sourceLast - record_.sourceFirst != record_.targetLast - record_.targetFirst)
            return Refuse(kSourceFirst, kTextUnequalRanges, MB_WARNING);
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 1330;
    enum : uint32_t { kTargetName = 1333, kSourceLast = 1335, kSourceFirst = 1336, kSourceName = 1338 };

    int32_t SourceLast() const {
        const int64_t further = std::max<int64_t>(int64_t(PageIn(Item(kLast))) - PageIn(Item(kFirst)), 0);
        return int32_t(std::min<int64_t>(record_.sourcePageCount - 1, PageIn(Item(kSourceFirst)) + further));
    }

    UIReplacePagesRec& record_;
};

class DeleteDialog : public RangeDialog {
public:
    explicit DeleteDialog(UIDeletePagesRec* record)
        : RangeDialog(kTemplate, record->pageCount), record_(*record) {}

    void Init() override { ShowRange(record_.first, record_.last); }

    void OK() override {
        if (!ReadRange(&record_.first, &record_.last)) return;
        if (record_.first == 0 && record_.last + 1 == record_.pageCount)
            return Refuse(kLast, kTextNoPageLeft, MB_WARNING);
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 1200;

    UIDeletePagesRec& record_;
};

template <class Dialog, class Record> UIDialogResult Run(Record* record) {
    Dialog dialog(record);
    return DialogRunModal(&dialog);
}

} // namespace
} // namespace shell

UIDialogResult WIN_Rotate(UIRotatePagesRec* record) {
    static RTBool clockwise = false;
    record->clockwise = clockwise;
    const UIDialogResult result = shell::Run<shell::RotateDialog>(record);
    clockwise = record->clockwise;
    return result;
}

UIDialogResult WIN_Insert(UIInsertPagesRec* record) { return shell::Run<shell::InsertDialog>(record); }
UIDialogResult WIN_Extract(UIExtractPagesRec* record) { return shell::Run<shell::ExtractDialog>(record); }
UIDialogResult WIN_Replace(UIReplacePagesRec* record) { return shell::Run<shell::ReplaceDialog>(record); }
UIDialogResult WIN_Delete(UIDeletePagesRec* record) { return shell::Run<shell::DeleteDialog>(record); }
