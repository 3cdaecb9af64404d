// The record of a viewer document, and a guard that detects that a document was closed during a call.
#pragma once

#include "viewer/doc/doc.h"
#include "viewer/doc/find.h"
#include "viewer/doc/view_def.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

struct UIDocExternalCreateData;
struct UIDocSelectionServer;
struct UIDocServer;
struct UIViewHistory;

struct UIDoc {
    const UIDocServer* server = nullptr;
    // The document server's own data. For the built-in servers, this is the document's first window.
    RTWord serverData = 0;
    uint32_t activationTick = 0;
    UIDocOpenParams openParams = {.size = 0};
    // A copy of the creation data, to which openParams.serverCreationData points. Null unless the document is
    // in the window of another program.
    std::shared_ptr<UIDocExternalCreateData> externalData;
    PDDoc* pdDoc = nullptr; // the document holds a reference
    std::optional<std::string> title;
    std::string clientName;
    UIMenuItem* windowMenuItem = nullptr;

    std::vector<UIWindow*> windows;
    UIPageView* pageView = nullptr;
    UIBookmarkView* bookmarkView = nullptr;
    UIThumbView* thumbView = nullptr;
    UIView* splitterView = nullptr;
    UIView* overView = nullptr;
    UIView* toolBarView = nullptr;
    UIView* activeTextEdit = nullptr;
    int16_t rememberedSplitterPosition = 0;
    UIDocMainViewMode mainViewMode = kMainViewNormal;

    struct {
        UIFind* state = nullptr; // created when first needed
        const UIDocFindClientProcs* textProcs = nullptr;
        RTWord textData = 0;
        const UIDocFindClientProcs* noteProcs = nullptr;
        RTWord noteData = 0;
        UIFindCancelTest cancel = nullptr;
        RTWord cancelData = 0;
    } find;

    struct Selection {
        const UIDocSelectionServer* server = nullptr;
        RTWord data = 0;
        RTAtom type = kNoAtom;
    } selection;

    struct Status {
        UIDocStatusClickProc click = nullptr;
        RTWord clientData = 0;
        std::optional<std::string> text;
        UIIcon icon = 0;
        friend bool operator==(const Status&, const Status&) = default;
    } status;

    std::string blocked; // what the status row says about a blocked action

    std::optional<UIDocViewerPrefs> viewerPrefs; // read when first needed
    bool viewerPrefsOff = false;                 // the user has turned them off, so all read as false

    UIViewHistory* history = nullptr; // only for an external document
    std::vector<RTWord> modals;
    std::vector<RTErrorCode> blankPageReasons; // the reasons that were shown to the user

    bool allFontsEnumerated = false;
    bool opening = true; // true until the initial view has been applied
    // Whether an action is being performed that was triggered by opening the document, or by going to a page
    // or leaving it. A GoTo action that runs when the document is opened does not count.
    bool performingOpenAction = false;
    bool openedInPlace = false; // the window was that of another document; reset by the view history
    bool showAfterOpen = false; // the window is hidden while it is fitted or centered
    // Whether the document was opened in full-screen mode. When that mode ends, the menu bar and the toolbar
    // must be shown or hidden as the document asks.
    bool barsAreDue = false;
    bool closing = false;
    bool closeIsDue = false; // a listener has closed it, but other code may still use it
    // What happens with a new version of the file that another program has written.
    enum class NewVersion {
        NotOffered, // the user has not been asked yet whether to see it
        Urgent,     // the user must be asked soon, because something in the old version can't be read
        Wanted,     // the user wants to see it, but it is not complete yet
        NotShown    // the version with the date `notShownDate` must not be offered to the user
    } newVersion = NewVersion::NotOffered;
    // The date of the new version of the file, as found at the last check.
    int64_t newVersionDate = 0;
    // The date of a new version of the file that must not be offered to the user. Either the user has already
    // been asked about this version, or another window shows it.
    int64_t notShownDate = 0;
    // The number of checks that have found the new version of the file incomplete, because another program is
    // still writing it. Counting starts again when newVersionDate changes.
    int looksAtNewVersion = 0;
    bool dead = false;
};

namespace viewer {

// Tells whether a document has survived a call that may have closed it: a listener, an action, an alert.
//
//     DocWatch watch(doc);
//     UIDocPerformAction(doc, action);
//     if (!watch) return;
class DocWatch {
public:
    explicit DocWatch(UIDoc* doc);
    ~DocWatch();
    DocWatch(const DocWatch&) = delete;
    DocWatch& operator=(const DocWatch&) = delete;

    UIDoc* Get() const { return doc_; } // null if the document is gone
    explicit operator bool() const { return doc_ != nullptr; }

    static void Forget(UIDoc* doc); // called just before the record is freed

private:
    UIDoc* doc_;
};

} // namespace viewer
