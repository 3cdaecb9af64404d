// The dialogs that ask for a page number and for a zoom.
#include "platform/windows/screen.h"
#include "shell/dialogs/choices.h"
#include "shell/dialogs/runners.h"
#include "viewer/page/page_view.h"

namespace shell {

namespace {

class GoToDialog : public ShellDialog {
public:
    explicit GoToDialog(UIGoToRec* place) : ShellDialog(kTemplate), place_(place) {}

    void Init() override {
        DialogPlace(this);
        Item(kPageCount).SetNumber(place_->pageCount);
        Item(kPage).SetSpinLimits(1, place_->pageCount);
        // The record counts pages from 0 and the field counts from 1, so page 4 appears as 5, and
        // OK takes the 1 off again.
        Item(kPage).SetSpinValue(place_->page + 1);
    }

    void SpinChanged(uint32_t) override {} // a wrong number is refused, not corrected

    void OK() override {
        const int32_t number = Item(kPage).SpinValue();
        // The check comes before the write to the record, so a refused number changes nothing
        // there and Dismiss is not reached. With 3 pages, 0 and 4 are refused, while 3 is stored
        // as 2.
        if (number < 1 || number > place_->pageCount) {
            WinAlarm(WA_ERROR);
            return RefuseNumber(kPage, kTextPageNumber, 1, place_->pageCount);
        }
        place_->page = number - 1;
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 103;
    enum : uint32_t { kPage = 222, kPageCount = 223 };

    UIGoToRec* const place_;
};

class ZoomDialog : public ShellDialog {
public:
    explicit ZoomDialog(UIZoomRec* zoom) : ShellDialog(kTemplate), zoom_(zoom) {}

    void Init() override {
        DialogPlace(this);
        FillZoomChoice(*this, kZoom);
        Item(kZoom).SetTextLimit(kLongestText);
        ShowZoom(Item(kZoom), zoom_->zoomType, zoom_->zoom);
    }

    void OK() override {
        // ReadZoom gets the addresses of the record's own fields, so a successful read needs no
        // copying before Dismiss. If it returns false, the user gets the alarm and the permitted
        // range, and the dialog is not dismissed.
        if (ReadZoom(Item(kZoom), &zoom_->zoomType, &zoom_->zoom)) return Dismiss(DID_OK);
        WinAlarm(WA_ERROR);
        RefuseNumber(kZoom, kTextZoom, UIPageViewZoomMinInt16, UIPageViewZoomMaxInt16);
    }

private:
    static constexpr int kTemplate = 104, kLongestText = 128;
    enum : uint32_t { kZoom = 224 };

    UIZoomRec* const zoom_;
};

} // namespace

UIDialogResult RunGoToDialog(UIDoc* doc, UIGoToRec* place) {
    // The dialog keeps only a pointer to the caller's record, which must exist until
    // DialogRunModal returns.
    GoToDialog dialog(place);
    return DialogRunModal(&dialog, FrameOf(doc));
}

UIDialogResult RunZoomDialog(UIDoc* doc, UIZoomRec* zoom) {
    ZoomDialog dialog(zoom);
    return DialogRunModal(&dialog, FrameOf(doc));
}

} // namespace shell
