// The progress monitor of a document. Its client data is the page view, which may be null, and may be gone
// before the operation ends.
#include "objects/progress.h"
#include "viewer/base/calls.h"
#include "viewer/base/idle.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/info/doc_info.h"
#include "viewer/page/page_view.h"
#include "viewer/view/progress_view.h"

using namespace viewer;

namespace {

UIPageView* PageView(RTWord data) {
    auto* pageView = FromWord<UIPageView*>(data);
    return pageView && PageViewExists(pageView) ? pageView : nullptr;
}

UIView* Bar(RTWord data) { return PageView(data) ? UIPageViewGetProgressView(PageView(data)) : nullptr; }

void SetDuration(int32_t duration, RTWord data) { UIViewSetValue(Bar(data), kProgressMaximum, duration); }
void SetCurrValue(int32_t value, RTWord data) { UIViewSetValue(Bar(data), kProgressValue, value); }
int32_t GetDuration(RTWord data) { return int32_t(UIViewGetValue(Bar(data), kProgressMaximum)); }
int32_t GetCurrValue(RTWord data) { return int32_t(UIViewGetValue(Bar(data), kProgressValue)); }

void HideBar(RTWord data) {
    if (PageView(data)) UIPageViewHideProgressView(PageView(data));
}

void BeginOperation(RTWord data) {
    if (!PageView(data)) return;
    UIAppUnregisterIdleProc(HideBar, data);
    UIPageViewShowProgressView(PageView(data));
    SetCurrValue(0, data);
}

// Ends an operation. The progress bar is filled, and stays visible for another second.
void EndOperation(RTWord data) {
    if (!PageView(data)) return;
    SetCurrValue(GetDuration(data), data);
    UIAppRegisterDelayedProc(HideBar, data, kTicksPerSecond);
}

} // namespace

const RTProgressMonitor* UIDocGetProgressMonitor(UIDoc* doc, RTWord* clientData) {
    static const RTProgressMonitor monitor = {
        .beginOperation = BeginOperation,
        .endOperation = EndOperation,
        .setDuration = SetDuration,
        .setCurrValue = SetCurrValue,
        .getDuration = GetDuration,
        .getCurrValue = GetCurrValue,
    };
    *clientData = ToWord(UIDocGetPageView(doc));
    return &monitor;
}
