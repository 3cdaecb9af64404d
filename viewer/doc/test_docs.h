// The base class of tests that open documents in the running viewer.
#pragma once

#include "docmodel/docmodel_api.h"
#include "platform/control/files/drives.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "shell/frames.h"
#include "shell/test_viewer.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "viewer/app/app.h"
#include "viewer/base/preferences.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/menus.h"
#include "viewer/page/page_view.h"

#include <utility>

// Written as 0xRRGGBB, for comparison with PageColor.
inline constexpr uint32_t kRed = 0xFF0000, kGreen = 0x00FF00, kBlue = 0x0000FF;
// Page contents in PDF operators: `rg` sets the fill color, and `re f` fills a square of 200 units
// from the origin. A page has the matching color above only where this square covers it.
inline const std::string redPage = "1 0 0 rg 0 0 200 200 re f";
inline const std::string greenPage = "0 1 0 rg 0 0 200 200 re f";
inline const std::string bluePage = "0 0 1 rg 0 0 200 200 re f";

class DocTest : public ViewerTest {
protected:
    // The document has a single page, whose content stream is `page`.
    std::string File(const std::string& name, const std::string& page = redPage,
                     const std::string& catalog = "") {
        return Write(name, FileText(Pages({page}, catalog)));
    }
    static RTPathPtr Path(const std::string& hostPath) {
        return RTPathPtr(RTPathFromPlatformPath(platform::DrivePath(hostPath).c_str()));
    }

    // Opens a file by a direct call. Alerts are dismissed, and TakeAlerts returns them.
    UIDoc* OpenWith(const std::string& hostPath, UIDocOpenParams* params = nullptr,
                    const char* title = nullptr) {
        // The temporary path object lives until the end of this statement, so the path stays valid
        // during the whole call.
        UIDoc* doc = UIDocOpenFromFileWithParams(Path(hostPath).get(), nullptr, title, params);
        Idle();
        return doc;
    }

    static int32_t PageNum(UIDoc* doc) { return UIPageViewGetPageNum(UIDocGetPageView(doc)); }
    // Reads the color that is really on the screen, in the middle of the page view, so a page view
    // must be showing.
    static uint32_t PageColor() { return Pixel(Middle(ViewOfType("UIPageView"))); }
    // The search returns a reference of its own, which the smart pointer takes over. The result is
    // null if no item has this name.
    static UIMenuItemPtr Item(const std::string& name) {
        return UIMenuItemPtr(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), name.c_str()));
    }
    static bool IsEnabled(const char* item) { return UIMenuItemIsEnabled(Item(item).get()); }

    static int OpenPDDocs() {
        // The callback is a plain function pointer and can't capture, so the counter must be
        // static. It is set to 0 again for each count.
        static int count;
        count = 0;
        PDEnumDocs([](PDDoc*, RTWord) -> RTBool { return ++count, true; }, 0);
        return count;
    }

    // Whether there was exactly one alert, and its text contains `words`. If `words` is empty, whether there
    // was none.
    testing::AssertionResult Alerted(const std::string& words) {
        const std::vector<std::string> alerts = TakeAlerts();
        // The number of alerts is tested first, so alerts[0] is read only if there is exactly one.
        // With empty `words` the expected number is 0, and alerts[0] is not touched.
        if (alerts.size() == (words.empty() ? 0 : 1) &&
            (words.empty() || alerts[0].find(words) != words.npos))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "the alerts are " << testing::PrintToString(alerts);
    }
    testing::AssertionResult NoAlerts() { return Alerted(""); }

    template <UINotification notification>
    static void Listen(typename UIListenerOf<notification>::Type listener) {
        UIExtensionMgrRegisterNotification(notification, gRTExtension, UIListener<notification>(listener), 0);
    }

    // Static because the listeners capture nothing. The text therefore outlives a single test
    // object and grows until TakeLog returns and empties it.
    static inline std::string log;
    static std::string TakeLog() { return std::exchange(log, {}); }
    // Each event appends one word and a space, so a test can compare the order of events as a
    // single string.
    static void LogLifetimes() {
        Listen<kUIDocWillOpenFromFile>([](RTPathName, const RTFileSys*, RTWord) { log += "file "; });
        Listen<kUIDocWillOpenFromPDDoc>([](PDDoc*, RTWord) { log += "pddoc "; });
        Listen<kUIDocDidOpen>([](UIDoc* doc, RTErrorCode error, RTWord) {
            // The error is tested before the document: "failed" means an error, with or without a
            // document, while "gone" means that there is neither an error nor a document.
            log += error ? "failed " : doc ? "opened " : "gone ";
        });
        Listen<kUIDocWillClose>([](UIDoc*, RTWord) { log += "closing "; });
        Listen<kUIDocDidClose>([](UIDoc*, RTWord) { log += "closed "; });
    }
};
