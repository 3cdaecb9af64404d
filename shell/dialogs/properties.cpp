// The dialogs with the properties of an article, which cannot be changed, and of a note.
#include "shell/dialogs/choices.h"
#include "shell/dialogs/runners.h"
#include "viewer/app/app.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"

namespace shell {

namespace {

// Keeps a reference to the caller's record, which must therefore outlive the dialog.
// WIN_ThreadProps ensures this by running the dialog as a modal one.
class ThreadDialog : public ShellDialog {
public:
    explicit ThreadDialog(const UIThreadPropsRec* thread) : ShellDialog(kTemplate), thread_(*thread) {}

    void Init() override {
        // Each entry pairs a control with a pointer to a member of the record. A null string is
        // shown as an empty field.
        for (const auto& [id, text] : kTexts) Item(id).ShowReadOnly(thread_.*text ? thread_.*text : "");
        DialogPlace(this);
        Item(DID_OK).Focus();
    }

private:
    static constexpr int kTemplate = 18313;
    static constexpr std::pair<uint32_t, char * UIThreadPropsRec::*> kTexts[] = {
        {245, &UIThreadPropsRec::title},
        {246, &UIThreadPropsRec::subject},
        {116, &UIThreadPropsRec::author},
        {250, &UIThreadPropsRec::keywords}};

    const UIThreadPropsRec& thread_;
};

// Works directly on the caller's record. The label is written back only in OK, so leaving the
// dialog in another way keeps the old one.
class NoteDialog : public ShellDialog {
public:
    explicit NoteDialog(UINotePropsRec* note)
        : ShellDialog(kTemplate), note_(*note), color_(*this, kColor, &note->color) {}

    void Init() override {
        if (note_.title) WinSetWindowText(Window(), note_.title);
        // One byte of the array is left for the terminating zero, so the longest text that can be
        // typed fits when OK copies it back.
        Item(kLabel).SetTextLimit(sizeof note_.label - 1);
        Item(kLabel).SetText(note_.label);
        Item(kAuthor).SetLabel(note_.author);
        color_.Fill(kColors);
        if (note_.readOnly) Item(kLabel).SetReadOnly();
        Item(kColor).Enable(!note_.readOnly);
        DialogPlace(this);
    }

    // The parameters are not needed, because the color list is the only list that this dialog
    // handles.
    void ListSelect(int, uint32_t) override { color_.TakeSelection(); }

    void OK() override {
        if (!note_.readOnly) viewer::CopyText(Item(kLabel).Text(), note_.label, sizeof note_.label);
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 1540;
    enum : uint32_t { kLabel = 261, kColor = 266, kAuthor = 305 };
    static constexpr viewer::TextId kColors[] = {
        viewer::kTextBlack,  viewer::kTextBlue,  viewer::kTextGreen,
        viewer::kTextCyan,   viewer::kTextRed,   viewer::kTextMagenta,
        viewer::kTextYellow, viewer::kTextWhite, viewer::kTextOtherColor};

    UINotePropsRec& note_;
    ColorChoice color_;
};

} // namespace
} // namespace shell

UIDialogResult WIN_ThreadProps(UIDoc*, UIThreadPropsRec* thread) {
    // Without an active document no dialog appears, and the caller gets the same result as after a
    // cancel.
    if (!UIAppGetActiveDoc()) return kDialogCanceled;
    shell::ThreadDialog dialog(thread);
    return DialogRunModal(&dialog, shell::LastDialogWindow);
}

UIDialogResult WIN_NoteProps(UIDoc*, UINotePropsRec* note) {
    shell::NoteDialog dialog(note);
    return DialogRunModal(&dialog);
}
