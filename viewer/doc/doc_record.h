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
    RTWord serverData = 0; // of the built-in servers: the first window
    uint32_t activationTick = 0;
    UIDocOpenParams openParams = {.size = 0};
    std::shared_ptr<UIDocExternalCreateData> externalData; // what its creation data points to
    PDDoc* pdDoc = nullptr;                                // acquired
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
        UIFind* state = nullptr; // made at the first search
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

    std::string blocked; // what the status row says that the document was kept from doing

    std::optional<UIDocViewerPrefs> viewerPrefs; // read at the first question
    bool viewerPrefsOff = false;                 // the user has overruled them: all read false

    UIViewHistory* history = nullptr; // of an external document
    std::vector<RTWord> modals;
    std::vector<RTErrorCode> blankPageReasons; // that the user has been told

    bool allFontsEnumerated = false;
    bool opening = true;               // until the initial view has been applied
    bool performingOpenAction = false; // one that is not a plain destination
    bool openedInPlace = false;        // it has the window of another document
    bool showAfterOpen = false;        // its window is hidden while it is fitted or centered
    bool barsAreDue = false;           // opened in full screen, after which its wishes for the bars count
    bool closing = false;
    bool closeIsDue = false; // a listener has closed it, and something may still be using it
    // The new version of its file that another program writes.
    enum class NewVersion { NotOffered, Urgent, Wanted, NotShown } newVersion = NewVersion::NotOffered;
    int64_t newVersionDate = 0; // at the last look
    int64_t notShownDate = 0;   // of the one that is not shown; a later one is offered again
    int looksAtNewVersion = 0;  // since that date, while it was incomplete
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

    UIDoc* Get() const { return doc_; } // null once it is gone
    explicit operator bool() const { return doc_ != nullptr; }

    static void Forget(UIDoc* doc); // just before the record is freed

private:
    UIDoc* doc_;
};

} // namespace viewer
