// The editor that lies over a text field or a combo box: one of the platform's fields, whose owner sees
// every key and every insertion first. Texts are host text, and a line end is CR.
#pragma once

#include "plugins/forms/fillin/controls.h"

#include <memory>

namespace forms {

inline constexpr uint16_t kKeyLineEnd = '\r'; // the main Enter key in an editor of many lines
inline constexpr int32_t kEndOfText = INT16_MAX;
inline constexpr size_t kLongestEditedText = kEndOfText - 1; // a line end counts twice; a longer text is cut

// Its procedures may destroy the editor.
class TextEditClient {
public:
    virtual void BeforeKey() = 0; // any key, also those with which the control deals alone
    // Gets characters, kKeyLineEnd, VK_TAB, VK_NEWLINE, VK_ENTER and VK_ESC, and in a combo box VK_UP and
    // VK_DOWN. Returns whether the key was handled.
    virtual bool Key(uint16_t key, int16_t modifiers) = 0;
    // `text` is to replace `replaced` of the `length` characters, and may be cut. False refuses it.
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
FormsTextEdit* FormsTextEditNew(const FormsTextEditParams& params, UIPageView* pageView); // hidden

void FormsTextEditSetFrame(FormsTextEdit& editor, const UIRect& frame); // in the page view's window
void FormsTextEditShow(FormsTextEdit& editor, bool visible);
void FormsTextEditSetFocus(FormsTextEdit& editor, bool focused);
void FormsTextEditSetActive(FormsTextEdit& editor, bool active); // its document

// Positions count a line end twice.
struct TextRange {
    int32_t start = 0, end = kEndOfText;
};
TextRange FormsTextEditGetSelection(const FormsTextEdit& editor);
void FormsTextEditSetSelection(FormsTextEdit& editor, TextRange range = {});

std::string FormsTextEditGetText(const FormsTextEdit& editor, TextRange range = {0, INT32_MAX});
void FormsTextEditSetText(FormsTextEdit& editor, const std::string& text);
int32_t FormsTextEditLineCount(const FormsTextEdit& editor); // as it has wrapped them
std::string FormsTextEditGetLine(const FormsTextEdit& editor, int32_t index);

// These three work on the selection. A password is never copied.
void FormsTextEditReplace(FormsTextEdit& editor, std::string text, bool typed = false);
void FormsTextEditDelete(FormsTextEdit& editor);
bool FormsTextEditCopy(const FormsTextEdit& editor);
void FormsTextEditPaste(FormsTextEdit& editor);

// Asks the client, and then inserts a character. Keys are those of TextEditClient::Key.
void FormsTextEditKey(FormsTextEdit& editor, uint16_t key, int16_t modifiers);

// --- As the selection of its document (edit_selection.cpp) ---------------------------------------

void RegisterTextEditSelection();
// Selects the whole text too. The client, which owns the editor, is kept until it has lost the selection.
void SelectTextEdit(FormsTextEdit& editor, std::shared_ptr<TextEditClient> client);
FormsTextEdit* SelectedTextEdit(UIDoc* doc); // null if the selection is something else

} // namespace forms
