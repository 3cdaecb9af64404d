// The question box, with its row of two or three buttons.
#include "desktop/tools/boxes/boxes.h"
#include "desktop/tools/boxes/internals.h"
#include "desktop/tools/boxes/keys.h"
#include "desktop/tools/boxes/screen.h"
#include "platform/console/input.h"

#include <algorithm>
#include <cctype>
#include <climits>
#include <cstring>
#include <optional>

namespace {

// The values index kAnswers, labels_ and edges_, so the order must be the same in all of them.
// With two buttons, kGoBackButton is not used.
enum Button { kYesButton, kNoButton, kGoBackButton };
constexpr int kAnswers[] = {kBoxYes, kBoxNo, kBoxGoBack};

// The box is open for as long as the object lives: the constructor opens it, and the destructor
// closes it.
class Question {
public:
    Question(const char* text, int row, int mode);
    ~Question() { box_close(); }

    int Ask();

private:
    void DrawButtons(const BoxRecord& box);
    void PaintSelected(int attribute) const;
    // These functions return the button that the user has chosen, or nullopt.
    std::optional<int> OnKey(int key);
    std::optional<int> OnClick() const;
    std::optional<int> OnLetter(int key) const;

    const char* const* labels_ = box_texts(kBoxButtonTexts);
    int count_, selected_;
    int row_ = 0;
    // Button i lies strictly between edges_[i] and edges_[i + 1].
    int edges_[4] = {}; // the columns of the vertical lines around the buttons
};

Question::Question(const char* text, int row, int mode)
    : count_(mode == kBoxGoBack ? 3 : 2),
      selected_(mode == kBoxYes || mode == kBoxGoBack ? kYesButton : kNoButton) {
    int cell = 0;
    // A cell is the longest label plus one column. Labels of 3, 2 and 7 characters give 8, so
    // three buttons ask for at least 24 columns.
    for (int i = 0; i < count_; i++) cell = std::max(cell, int(strlen(labels_[i])) + 1);
    DrawButtons(*box_open(std::max(box_measure(text, nullptr), count_ * cell), row, text, kAttrQuestion));
}

void Question::DrawButtons(const BoxRecord& box) {
    const int third = (box.right - box.left) / 3;
    row_ = box.bottom - 1;
    edges_[0] = box.left;
    // Two buttons are divided at the middle of the screen, at column 40 if the last one is 79. For
    // three in a box from 20 to 59, a third is 13, and the edges are 20, 33, 46 and 59.
    edges_[1] = count_ == 2 ? box_last_col() / 2 + 1 : box.left + third;
    edges_[2] = count_ == 2 ? box.right : box.right - third;
    edges_[3] = box.right;
    for (int i = 1; i < count_; i++) box_vline(row_ - 1, edges_[i], row_ + 1, kLineSingle);
    // This follows the drawing of the lines, so that their cells get the colors of the question as
    // well.
    box_fill_rect_attr(box.top, box.left, box.bottom, box.right, kAttrQuestion);
    for (int i = 0; i < count_; i++) {
        // Centers the label between its edges: 3 characters between 20 and 33 start at column 25,
        // and the Yes label one further right, at 26.
        const int column = (edges_[i] + edges_[i + 1] - int(strlen(labels_[i]))) / 2;
        boxes::Write(row_, column + (i == kYesButton), labels_[i]);
    }
}

void Question::PaintSelected(int attribute) const {
    box_fill_attr(row_, edges_[selected_] + 1, attribute, edges_[selected_ + 1] - edges_[selected_] - 1);
}

int Question::Ask() {
    int pointerRow = 0, pointerColumn = 0;
    box_mouse_state(&pointerRow, &pointerColumn);
    box_mouse_move(row_, edges_[selected_] + 1);
    std::optional<int> chosen;
    while (!chosen) {
        PaintSelected(kAttrSelected);
        const int key = box_get_key();
        // Must come before OnKey, which can change selected_; otherwise the button selected before
        // would stay highlighted.
        PaintSelected(kAttrQuestion);
        chosen = OnKey(key);
    }
    box_mouse_move(pointerRow, pointerColumn);
    return kAnswers[*chosen];
}

std::optional<int> Question::OnKey(int key) {
    switch (key) {
    case ' ':
    case kKeyBackspace:
    case kKeyTab:
    case kKeyRight: selected_ = (selected_ + 1) % count_; return std::nullopt;
    case kKeyBackTab:
    // Adding count_ first keeps the remainder from being negative: with three buttons, 0 goes to
    // 2.
    case kKeyLeft: selected_ = (selected_ + count_ - 1) % count_; return std::nullopt;
    case kKeyEnter:
    case kKeyKeypadEnter: return selected_;
    case kKeyButton1:
    case kKeyButton2: return OnClick();
    case kKeyNone: return kNoButton;
    default: return OnLetter(key);
    }
}

std::optional<int> Question::OnClick() const {
    // A mouse button that is still down from the previous question must not answer this one.
    if (box_mouse_row() != row_ || boxes::ClickRepeats()) return std::nullopt;
    for (int i = 0; i < count_; i++) {
        // A click on a dividing line chooses nothing. Between edges 20 and 33, columns 21 to 32
        // belong to the button.
        if (box_mouse_col() > edges_[i] && box_mouse_col() < edges_[i + 1]) return i;
    }
    return std::nullopt;
}

std::optional<int> Question::OnLetter(int key) const {
    // Keys above UCHAR_MAX are not characters and must not reach toupper, which accepts just
    // unsigned char values and EOF.
    for (int i = 0; i < count_ && key <= UCHAR_MAX; i++) {
        if (toupper(key) == labels_[i][0]) return i;
    }
    box_beep(1);
    return std::nullopt;
}

} // namespace

int box_ask(const char* format, int row, int mode, ...) {
    BOX_FORMAT(text, format, mode);
    box_busy_stop();
    // What the user has typed or clicked for the previous question must not answer this one.
    KbdFlushBuffer();
    boxes::ForgetPresses();
    // The temporary object is destroyed at the end of this statement, so the box is closed before
    // the caller gets the answer.
    return Question(text, row, mode).Ask();
}
