/*
 * Tracks open documents and shows messages and questions. Each ViewWatch is entered in the shared
 * list `watches` while it lives, and Forget clears those that point to a closed document.
 * ManyChanges relies on this to end the operations that it began on the page views, although a
 * view may close in between.
 */
#include "plugins/forms/base/views.h"

#include "platform/control/text/web_server.h"
#include "platform/windows/window.h"
#include "plugins/forms/base/text.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/windows.h"
#include "support/error.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/quoted.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

namespace forms {

static std::vector<ViewWatch*> watches;

std::vector<UIDoc*> OpenViews() {
    std::vector<UIDoc*> views;
    viewer::ForEachDoc([&](UIDoc* doc) { views.push_back(doc); });
    return views;
}

ViewWatch::ViewWatch(UIDoc* doc) : doc_(doc) { watches.push_back(this); }
ViewWatch::~ViewWatch() { std::erase(watches, this); }

void ViewWatch::Forget(UIDoc* doc) {
    for (ViewWatch* watch : watches) {
        // Several watches may point to the same document, so the loop does not stop at the first
        // match.
        if (watch->doc_ == doc) watch->doc_ = nullptr;
    }
}

ManyChanges::ManyChanges(PDDoc* doc) {
    for (UIDoc* view : OpenViews()) {
        if (UIDocGetPDDoc(view) != doc || !UIDocGetPageView(view)) continue;
        // The deque constructs each watch in place and does not move it later, which matters
        // because `watches` holds its address.
        views_.emplace_back(view);
        UIPageViewBeginOperation(UIDocGetPageView(view));
    }
}

ManyChanges::~ManyChanges() {
    for (const ViewWatch& view : views_) {
        // Each view is handled in its own guarded call, so that an error in one does not keep the
        // others from being redrawn.
        RTTryInCleanUp([&] {
            UIPageView* pageView = view ? UIDocGetPageView(view.Get()) : nullptr;
            UIPageViewEndOperation(pageView);
            if (pageView) UIPageViewInvalidateRect(pageView, nullptr);
        });
    }
}

std::string ErrorText(RTErrorCode error) {
    char text[512] = "";
    RTGetErrorString(error, text, sizeof text);
    return text;
}

void ShowError(RTErrorCode error) {
    if (error && RTErrorSeverity(error) != kSeveritySilent) UIAlertNote(ErrorText(error).c_str());
}

bool Ask(const std::string& question, uint32_t style) {
    const PlugSupModal modal;
    // Any result other than Yes, including a failure to show the box, counts as No.
    return WinMessageBox(HWND_DESKTOP, WinQueryActiveWindow(), question.c_str(),
                         LoadText(kPlugIn.captionString).c_str(), 0, MB_YESNO | style) == MBID_YES;
}

bool AskYesOrNo(int question, const std::string& argument) {
    return Ask(PlugSupFormat(LoadText(question), {viewer::OneLine(argument)}), MB_WARNING);
}

bool AskAboutServer(int question, const std::string& address) {
    const std::string server = platform::ServerOf(address);
    return !server.empty() && Ask(PlugSupFormat(LoadText(question), {server}), MB_QUERY);
}

} // namespace forms
