// The editor over a text field or a combo box: a text control whose client gets every key and insertion
// first. Texts are in the platform's encoding, and a line end is CR.
#pragma once

#include "plugins/forms/fillin/controls.h"

#include <memory>

namespace forms {

inline constexpr uint16_t kKeyLineEnd = '\r'; // the main Enter key in an editor with several lines
inline constexpr int32_t kEndOfText = INT16_MAX;
inline constexpr size_t kLongestEditedText = kEndOfText - 1; // a line end counts twice; a longer text is cut

// The client of an editor. Its functions may destroy the editor.
class TextEditClient {
public:
    virtual void BeforeKey() = 0; // called before each key, even if only the control handles it
    // Called for characters, kKeyLineEnd, VK_TAB, VK_NEWLINE, VK_ENTER and VK_ESC, and in a combo box also
    // for VK_UP and VK_DOWN. Returns whether the client has handled the key.
    virtual bool Key(uint16_t key, int16_t modifiers) = 0;
    // Called before `text` replaces the selected text. `replaced` is the length of the selected text, and
    // `length` that of the editor's whole text. May shorten `text`. Returns false to refuse the change. For
    // Backspace and Delete, `length` and `replaced` are always 1.
    virtual bool WillChange(size_t length, size_t replaced, std::string& text) = 0;
    virtual void LostFocus() = 0;
    virtual void LosingSelection() = 0; // the editor is no longer the document's selection

    virtual ~TextEditClient() = default;
};

struct FormsTextEditParams {
    bool editable = true, multiLine = false, password = false, combo = false;
    int16_t quadding = 0;
    TextEditClient* client = nullptr;
};

struct FormsTextEdit : FormsTextEditParams {
    UIDoc* doc = nullptr;
    HWND window = 0;
    bool focused = false; // it should have the keyboard focus
};
void FormsTextEditFree(FormsTextEdit* editor);
struct TextEditFreer {
    void operator()(FormsTextEdit* editor) const { FormsTextEditFree(editor); }
};
using TextEditPtr = std::unique_ptr<FormsTextEdit, TextEditFreer>;
// Creates an editor, which is hidden at first.
FormsTextEdit* FormsTextEditNew(const FormsTextEditParams& params, UIPageView* pageView);

void FormsTextEditSetFrame(FormsTextEdit& editor, const UIRect& frame); // in the page view's window
void FormsTextEditShow(FormsTextEdit& editor, bool visible);
void FormsTextEditSetFocus(FormsTextEdit& editor, bool focused);
void FormsTextEditSetActive(FormsTextEdit& editor, bool active); // `active`: the document is active

// A range of characters in an editor. A line end counts as two characters.
struct TextRange {
    int32_t start = 0, end = kEndOfText;
};
TextRange FormsTextEditGetSelection(const FormsTextEdit& editor);
void FormsTextEditSetSelection(FormsTextEdit& editor, TextRange range = {});

std::string FormsTextEditGetText(const FormsTextEdit& editor, TextRange range = {0, INT32_MAX});
void FormsTextEditSetText(FormsTextEdit& editor, const std::string& text);

// These functions replace, delete or copy the selected text. A password is never copied.
void FormsTextEditReplace(FormsTextEdit& editor, std::string text, bool typed = false);
void FormsTextEditDelete(FormsTextEdit& editor);
bool FormsTextEditCopy(const FormsTextEdit& editor);
void FormsTextEditPaste(FormsTextEdit& editor);

// Passes a key to TextEditClient::Key. If the client does not handle it, inserts it as a character.
void FormsTextEditKey(FormsTextEdit& editor, uint16_t key, int16_t modifiers);

// --- As the selection of its document (edit_selection.cpp) ---------------------------------------

void RegisterTextEditSelection();
// Makes an editor the selection of its document, and selects its whole text. `client` owns the editor, and is
// kept while the editor is the selection.
void SelectTextEdit(FormsTextEdit& editor, std::shared_ptr<TextEditClient> client);
FormsTextEdit* SelectedTextEdit(UIDoc* doc); // null if the selection is something else

} // namespace forms
