// The dialog that lists the articles of a document and a dialog that lets the user choose one of several
// titles.
#include "viewer/annots/articles.h"

#include "docmodel/navigation/articles.h"
#include "shell/dialogs/dialog.h"
#include "shell/dialogs/runners.h"
#include "shell/dialogs/servers.h"
#include "support/extensions/extension.h"
#include "support/memory.h"
#include "support/notifications.h"
#include "support/util.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/info/doc_info.h"

#include <memory>
#include <utility>

namespace shell {

namespace {

class ArticlesDialog;
std::shared_ptr<ArticlesDialog> current;

template <class... Arguments> void RefillCurrent(Arguments..., RTWord);

// Calls `change`, which registers or unregisters a listener, for each notification after which the list of
// articles must be filled again.
void Listen(void (*change)(int32_t, RTExtension*, void*, RTWord)) {
    change(kUIAppFrontDocDidChange, gRTExtension, UIListener<kUIAppFrontDocDidChange>(RefillCurrent<UIDoc*>),
           0);
    change(kPDDocDidAddThread, gRTExtension, UIListener<kPDDocDidAddThread>(RefillCurrent<PDDoc*, LumObj>),
           0);
    change(kPDDocDidRemoveThread, gRTExtension,
           UIListener<kPDDocDidRemoveThread>(RefillCurrent<PDDoc*, int32_t>), 0);
    change(kPDThreadDidChange, gRTExtension, UIListener<kPDThreadDidChange>(RefillCurrent<LumObj>), 0);
}

// The list of a document's articles. The handle of each row is the index of its article, so that articles
// with equal titles can be distinguished.
class ArticlesDialog : public ShellDialog {
public:
    ArticlesDialog() : ShellDialog(kTemplate) { Listen(UIExtensionMgrRegisterNotification); }
    ~ArticlesDialog() override { Listen(UIExtensionMgrUnregisterNotification); }

    void Init() override {
        Refill();
        Item(kCloseAfterStart).Check();
        DialogPlace(this);
    }

    void Refill() {
        const DialogItem list = Item(kList);
        list.Clear();
        const UIThreadTitleProc append = [](int32_t index, const char* title, RTWord target,
                                            PDThread) -> RTBool {
            AddressOf<const DialogItem>(target)->Append(title, index);
            return true;
        };
        if (UIDoc* doc = UIAppGetActiveDoc()) EnumThreadsByTitle(doc, append, WordOf(&list));
        const int count = list.Count();
        if (count > 0) list.Select(count - 1);
        Item(kProperties).Enable(count > 0);
        Item(DID_OK).Enable(count > 0);
    }

    void Command(uint32_t id) override {
        const std::optional<PDThread> thread = SelectedThread();
        if (id != kProperties || !thread) return;
        const HWND outer = std::exchange(LastDialogWindow, Window());
        UIDocDoThreadProperties(UIAppGetActiveDoc(), *thread);
        LastDialogWindow = outer;
    }

    void ListEnter(int, uint32_t) override { PressOK(); }

    void OK() override {
        const std::optional<PDThread> thread = SelectedThread();
        if (!thread) return;
        if (UIPageView* pageView = UIDocGetPageView(UIAppGetActiveDoc()))
            UIPageViewStartReadingThread(pageView, *thread);
        if (Item(kCloseAfterStart).Checked()) return Cancel();
        WinSetActiveWindow(WinQueryWindow(Window(), QW_OWNER));
    }

    void Cancel() override {
        if (current.get() == this) current.reset();
    }

private:
    static constexpr int kTemplate = 18319;
    enum : uint32_t { kCloseAfterStart = 372, kList = 397, kProperties = 399 };

    std::optional<PDThread> SelectedThread() const {
        PDDoc* doc = UIDocGetPDDoc(UIAppGetActiveDoc());
        const std::optional<intptr_t> index = Item(kList).SelectedHandle();
        if (!doc || !index || *index >= PDDocGetNumThreads(doc)) return std::nullopt;
        return PDDocGetThread(doc, int32_t(*index));
    }
};

template <class... Arguments> void RefillCurrent(Arguments..., RTWord) {
    if (current && current->Window()) current->Refill();
}

class TitleListDialog : public ShellDialog {
public:
    explicit TitleListDialog(UIListSelectionRec* request) : ShellDialog(kTemplate), request_(*request) {}

    void Init() override {
        if (request_.title) WinSetWindowText(Window(), request_.title);
        const DialogItem list = Item(kList);
        const UIListSelectionRec::AddProc append = [](const char* title, RTWord target) {
            AddressOf<const DialogItem>(target)->Append(title);
        };
        if (request_.kind == kListFilledByProcedure)
            request_.enumerate(request_.clientData, append, WordOf(&list));
        if (request_.result)
            list.SelectRowWithText(request_.result);
        else
            list.Select(0);
        DialogPlace(this);
    }

    void ListEnter(int, uint32_t) override { PressOK(); }

    void OK() override {
        if (const std::optional<int> row = Item(kList).Selection())
            RTfree(std::exchange(request_.result, RTSureAllocstrcpy(Item(kList).RowText(*row).c_str())));
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 18110;
    enum : uint32_t { kList = 18111 };

    UIListSelectionRec& request_;
};

} // namespace

HWND ArticlesDialogWindow() { return current ? current->Window() : 0; }
void CloseArticlesDialog() { current.reset(); }

UIDialogResult RunTitleListDialog(UIListSelectionRec* request) {
    TitleListDialog dialog(request);
    return DialogRunModal(&dialog);
}

} // namespace shell

UIDialogResult WIN_Articles(UIDoc*) {
    using shell::current;
    shell::CloseArticlesDialog();
    current = std::make_shared<shell::ArticlesDialog>();
    if (DialogLoadModeless(current.get())) current->BringToFront();
    return kDialogCanceled;
}
