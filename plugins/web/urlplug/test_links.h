// The fixture for tests of URLPLUG: the viewer with this plug-in, and a fake browser that records its
// requests.
#pragma once

#include "platform/ipc/shared_memory.h"
#include "platform/windows/dde.h"
#include "platform/windows/window.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/preferences.h"
#include "plugins/web/support/test_plug_ins.h"
#include "plugins/web/urlplug/netjump.h"
#include "support/atom.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/menus.h"
#include "viewer/page/page_view.h"

// Runs the plug-in against a window that plays the browser's part in DDE. StartBrowser creates
// this window, whose procedure accepts conversations and adds the item of each request to
// `requests`. Follow opens a URL through the table "NetJump", and Outcome then reports what came
// of it. A test that needs a running browser must call StartBrowser first.
class WebLinks : public UnstartedViewerTest {
protected:
    using Texts = std::vector<std::string>;

    void SetUp() override { InstallPlugIn(*this, "urlplug"); }

    static HWND StartBrowser(const char* name = "NETSCAPE") {
        WinRegisterClass("TestBrowser", BrowserProc, 0, 0);
        // The window's title serves as the application name in DDE, so another `name` makes a
        // browser that answers under that name.
        return WinCreateWindow(HWND_DESKTOP, "TestBrowser", name, 0, 0, 0, 0, 0, 0, HWND_BOTTOM, 0);
    }

    // Makes a document with two pages. The first has a link from (50, 50) to (150, 150) with these entries.
    static Objects WithLink(const std::string& entries, const std::string& catalog = "") {
        Objects objects = Pages({"", ""}, catalog);
        objects[2].second = "<< /Type /Page /Parent 2 0 R /Annots [<< /Subtype /Link /Rect [50 50 150 150] " +
                            entries + " >>] >>";
        return objects;
    }

    static Point OnPage(UIDoc* doc, int32_t x, int32_t y) {
        UIPageView* pageView = UIDocGetPageView(doc);
        const FixedPoint point = {IntToFixed(x), IntToFixed(y)};
        int16_t deviceX, deviceY;
        UIRect aperture;
        UIPagePointToDevice(pageView, &point, &deviceX, &deviceY);
        UIPageViewGetAperture(pageView, &aperture);
        // The view's own coordinates begin at the corner of the aperture. With a device x of 120
        // and an aperture whose left edge is 20, the point is at 100.
        return In(UIPageViewGetUIView(pageView), deviceX - aperture.left, deviceY - aperture.top);
    }

    // Returns the text of the last alert, or else the address that the browser was last asked for, or
    // "nothing".
    std::string Outcome() {
        Idle();
        if (!AlertText().empty()) Key("Enter");
        // Both lists are emptied here, so each call tells only what has happened since the one
        // before.
        const Texts alerts = TakeAlerts(), asked = std::exchange(requests, {});
        if (!alerts.empty()) return alerts.back();
        return asked.empty() ? "nothing" : asked.back().substr(1, asked.back().find('"', 1) - 1);
    }

    template <class Function> static Function* Entry(NetJumpSelector selector) {
        return PlugSupEntry<Function>(RTGetHFTByNameAndVersion(RTAtomFromString("NetJump"), kNetJumpVersion),
                                      selector);
    }

    std::string Follow(UIDoc* doc, const std::string& url) {
        Entry<decltype(NetJumpOpenURL)>(kNetJumpOpenURL)(doc, url.c_str(), nullptr);
        return Outcome();
    }

    static bool HasItem(const char* name) {
        return UIMenuItemPtr(UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), name)) != nullptr;
    }

    // Static because BrowserProc, a plain window procedure, has no fixture object to store them
    // in.
    static inline Texts requests;

private:
    static MRESULT BrowserProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
        // The topic is sent back as it came, so this browser claims to support whichever verb it
        // is asked about.
        if (message == WM_DDE_INITIATE)
            WinDdeRespond(HWND(mp1), window, TextOf(window).c_str(), AddressOf<const DDEINIT>(mp2)->pszTopic);
        if (message == WM_DDE_REQUEST) requests.push_back(platform::ReadDdeBlock(AddressOf<void>(mp2))->item);
        return WinDefWindowProc(window, message, mp1, mp2);
    }
};
