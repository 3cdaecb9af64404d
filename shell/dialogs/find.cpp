// The Find dialog, which searches the active document. It closes after each search, unless HideFindDialog is
// 0 in the settings file. It is modal only for a document inside another program.
#include "viewer/doc/find.h"
#include "viewer/base/guards.h"

#include "docmodel/text/text_find.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/look_alikes.h"
#include "platform/windows/message.h"
#include "platform/windows/pointer.h"
#include "shell/dialogs/dialog.h"
#include "shell/dialogs/runners.h"
#include "shell/dialogs/servers.h"
#include "shell/language.h"
#include "shell/preferences_file.h"
#include "support/error.h"
#include "viewer/app/app.h"
#include "viewer/base/preferences.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/tools/find.h"

#include <memory>
#include <utility>

namespace shell {

namespace {

class FindDialog;
std::shared_ptr<FindDialog> current;
std::string lastText;

// The Find dialog. It can be closed or replaced by a new one while its search asks the user a question.
class FindDialog : public ShellDialog {
public:
    FindDialog() : ShellDialog(kTemplate) {}

    void Init() override {
        Item(kWholeWords).Check(viewer::PrefFlag(kPrefWholeWords));
        Item(kMatchCase).Check(viewer::PrefFlag(kPrefCaseSensitive));
        Item(kText).SetTextLimit(kLongestText);
        Item(kText).SetText(text_);
        ShowButton(!text_.empty());
        DialogPlace(this);
    }

    void TextChanged(uint32_t) override {
        const std::string before = std::exchange(text_, Item(kText).Text());
        ShowButton(false);
        if (text_ != before) RestartAtCurrentPage();
    }

    void OK() override {
        UIDoc* doc = UIAppGetActiveDoc();
        if (searching_ || !doc || text_.empty()) return;
        const uint32_t flags = Flags();
        lastText = text_;
        UIAppSetPreference(kPrefWholeWords, (flags & PDFindMatchWholeWord) != 0);
        UIAppSetPreference(kPrefCaseSensitive, (flags & PDFindMatchCase) != 0);

        searching_ = true;
        const AtExit finished([this] { searching_ = false; });
        // Pasted text can have aliases for letters that the code page lacks (shown_names.h). The words of a
        // page have similar letters instead. If there is no similar letter, the text cannot be found.
        bool hasSimilar = false;
        std::string wanted = platform::FromUtf8Loosely(platform::ShownUtf8(text_), &hasSimilar);
        if (!hasSimilar) wanted = text_;
        if (UIDocDoFind(doc, flags, wanted.c_str())) ShowButton(true);
        if (TheSettings().hideFindDialog) return Cancel();
        if (current.get() == this) Item(kText).Focus();
    }

    void Command(uint32_t id) override {
        if (id == kClose) Cancel();
    }

    void Cancel() override {
        Dismiss(DID_OK);
        if (current.get() == this) current.reset();
    }

private:
    static constexpr int kTemplate = 257, kLongestText = 64;
    enum : uint32_t { kClose = 41, kText = 255, kWholeWords = 256, kMatchCase = 258, kBackwards = 374 };

    void ShowButton(bool again) {
        Item(DID_OK).SetText(Text(again ? kTextFindNext : kTextFind));
        Item(DID_OK).Enable(!text_.empty());
    }

    uint32_t Flags() const {
        constexpr uint16_t kKeyIsDown = 0x8000;
        uint32_t flags = 0;
        if (Item(kWholeWords).Checked()) flags |= PDFindMatchWholeWord;
        if (Item(kMatchCase).Checked()) flags |= PDFindMatchCase;
        if (Item(kBackwards).Checked()) flags |= PDFindReverse;
        if (WinGetKeyState(VK_ALT) & kKeyIsDown) flags |= PDFindAllOnPage;
        return flags;
    }

    static void RestartAtCurrentPage() {
        UIDoc* doc = UIAppGetActiveDoc();
        UIPageView* pageView = doc ? UIDocGetPageView(doc) : nullptr;
        if (!pageView) return;
        UIFind* find = nullptr;
        UIDocGetFindStuff(doc, &find, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
        if (find) UIFindReset(find, UIPageViewGetPageNum(pageView));
    }

    std::string text_ = lastText;
    bool searching_ = false;
};

std::shared_ptr<FindDialog> NewFindDialog() {
    CloseFindDialog();
    return current = std::make_shared<FindDialog>();
}

} // namespace

HWND FindDialogWindow() { return current ? current->Window() : 0; }

void CloseFindDialog() {
    if (current) current->Cancel();
}

} // namespace shell

UIDialogResult WIN_Find(UIDoc*, RTWord, int16_t) {
    const auto dialog = shell::NewFindDialog();
    if (DialogLoadModeless(dialog.get())) dialog->BringToFront();
    return kDialogCanceled;
}

UIDialogResult WIN_FindExternal(UIDoc* doc, RTWord, int16_t) {
    const auto dialog = shell::NewFindDialog();
    const viewer::ModalScope modal;
    return DialogRunModal(dialog.get(), shell::FrameOf(doc));
}
