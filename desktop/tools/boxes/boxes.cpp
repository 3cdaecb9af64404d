// Prepares and clears the screen, selects the language, and draws message boxes and fatal errors.
#include "desktop/tools/boxes/boxes.h"

#include "desktop/tools/boxes/internals.h"
#include "desktop/tools/boxes/keys.h"
#include "desktop/tools/boxes/screen.h"
#include "platform/console/video.h"
#include "platform/control/clock.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <utility>
#include <vector>

namespace {

// Entries that are not given in `texts` are null, so a prompt has one text and two null pointers.
constexpr struct {
    int language, set;
    const char* texts[3];
} kTexts[] = {
    {kBoxDutch, kBoxButtonTexts, {"JA", "NEE", "TERUG"}},
    {kBoxDutch, kBoxPromptText, {"Druk op een toets"}},
    {kBoxEnglish, kBoxButtonTexts, {"YES", "NO", "GO BACK"}},
    {kBoxEnglish, kBoxPromptText, {"Press any key"}},
};

constexpr int kLeastHeight = 4;    // bottom row minus top row, for one line of text
constexpr int kRowsFromBottom = 6; // for fatal errors, and for messages if the row is 0
constexpr int kRowAfterFatal = 24;
constexpr char kSeparatorLeft = '\xC7', kSeparator = '\xC4', kSeparatorRight = '\xB6';

int language = kBoxDutch;
int defaultRow = 18;
char formatted[1024];
// There is room for one open box. The record owns the saved screen contents until box_close frees
// them.
BoxRecord current;

using Lines = std::vector<std::string_view>;

// With 80 columns the limit is 79 - 9 = 70. It must be at least 2, because Wrap cuts a long word
// after limit - 1 characters and would loop forever if that were 0.
int WidthLimit() { return std::max(box_last_col() - 9, 2); }
const char* Prompt() { return box_texts(kBoxPromptText)[0]; }

// Splits a text into lines of at most `limit` characters, and at each character of `breaks`. A line that is
// too long is split at the last blank that fits, or inside a word if there is none.
Lines Wrap(std::string_view text, size_t limit, std::string_view breaks) {
    Lines lines;
    while (!text.empty()) {
        size_t length = std::min(text.find_first_of(breaks), text.size());
        // If there is no blank, rfind returns npos and the minimum is limit - 1. With a limit of
        // 10, "press any key" has its last fitting blank at 9, which gives "press any" and then
        // "key".
        if (length > limit) length = std::min(text.rfind(' ', limit - 1), limit - 1);
        lines.push_back(text.substr(0, length));
        text.remove_prefix(length);
        // Removes only one character, so "a//b" gives an empty line between "a" and "b". After a
        // cut inside a word nothing is removed.
        if (text.starts_with(' ') || text.find_first_of(breaks) == 0) text.remove_prefix(1);
    }
    return lines;
}

// Returns the position of a box for `width` characters, centered horizontally. The box begins at the row
// `top`, or higher if it would extend below the screen.
BoxRecord Place(int width, int top, int height) {
    const int middle = box_last_col() / 2;
    // Keeps the upper bound of the clamp below from becoming negative, since std::clamp requires
    // that the lower bound is not above the upper one.
    height = std::min(height, box_last_row());
    top = std::clamp(top, 0, box_last_row() - height);
    // If the last column is 79 and the width is 20, the box extends from column 28 to 52, and
    // WriteCentered puts a text of 20 characters at columns 30 to 49.
    return {top, middle - width / 2 - 1, top + height, middle + width / 2 + 3};
}

void WriteCentered(int row, std::string_view text) {
    boxes::Write(row, box_last_col() / 2 - int(text.size()) / 2 + 1, text);
}

void WriteLines(const BoxRecord& box, const Lines& lines) {
    int row = box.top + 1;
    for (std::string_view line : lines) {
        // The last row for text is bottom - 3, because the separator and the prompt use the next
        // two. Lines that do not fit are dropped.
        if (row < box.bottom - 2) WriteCentered(row++, line);
    }
}

// Must run before anything is drawn. If there is a shadow, one more row and column are saved,
// except at the edge of the screen, so that box_close also removes the shadow.
void SaveScreenUnder(BoxRecord& box) {
    const bool shadow = box_get_shadow() < kAttrCount;
    box.savedBottom = box.bottom + (shadow && box.bottom < box_last_row());
    box.savedRight = box.right + (shadow && box.right < box_last_col());
    box.saved = box_malloc(box.top, box.left, box.savedBottom, box.savedRight);
    box_save_rect(box.top, box.left, box.savedBottom, box.savedRight, box.saved);
}

void DrawSeparator(const BoxRecord& box) {
    box_fill_chars(box.bottom - 2, box.left, kSeparatorLeft, 1);
    box_fill_chars(box.bottom - 2, box.left + 1, kSeparator, box.right - box.left - 1);
    box_fill_chars(box.bottom - 2, box.right, kSeparatorRight, 1);
}

int PromptForKey(const BoxRecord& box, int attribute) {
    box_fill_rect_attr(box.top, box.left, box.bottom, box.right, attribute);
    WriteCentered(box.bottom - 1, Prompt());
    // Drops keys that were typed before the prompt appeared, since one of them would dismiss the
    // message unread.
    box_flush_keys();
    return box_get_key();
}

int ShowMessage(const char* text, int row) {
    box_busy_stop();
    // The box must also have room for the prompt, which can be wider than a short message.
    const int width = std::max(box_measure(text, nullptr), int(strlen(Prompt())));
    const BoxRecord* box = box_open(width, row ? row : box_last_row() - kRowsFromBottom, text, kAttrMessage);
    const int key = PromptForKey(*box, kAttrMessage);
    box_close();
    return key;
}

} // namespace

// The order matters: the defaults are set first and the file then replaces them. In the reverse
// order the colors of the file would be lost.
void box_init() {
    box_video_init();
    boxes::ReadAttributeFile();
    box_cursor_type(kCursorHidden);
}

void box_exit_screen() {
    box_clear_from(0, 0);
    box_cursor_type(kCursorNormal);
    box_cursor_pos(0, 0);
}

int box_get_language() { return language; }

bool box_set_language(int wanted) {
    if (wanted != kBoxDutch && wanted != kBoxEnglish) return false;
    language = wanted;
    return true;
}

// Uses the language at the time of the call, so a pointer obtained earlier keeps the texts of the
// old language. Returns null for an unknown set.
const char* const* box_texts(int set) {
    for (const auto& row : kTexts) {
        if (row.language == language && row.set == set) return row.texts;
    }
    return nullptr;
}

int box_get_row() { return defaultRow; }
// Returns the previous row, or 0 if the new one is refused. The two cannot be confused, because 0
// is never accepted as a row. If the last row is 24, rows 2 to 22 are accepted.
int box_set_row(int row) { return row < 2 || row > box_last_row() - 2 ? 0 : std::exchange(defaultRow, row); }

// The result is cut to 1023 characters and is valid only until the next call, which writes to the
// same buffer.
const char* box_format(const char* format, va_list arguments) {
    vsnprintf(formatted, sizeof formatted, format, arguments);
    return formatted;
}

// Counts one line for each part that ends with a slash, and divides only the last part by the
// limit. With a limit of 70, "Saved/" and 150 more characters give 1 + 3 = 4 lines and a width of
// 70. An earlier part can make the result larger than the limit.
int box_measure(const char* text, int* lines) {
    const int limit = WidthLimit();
    int widest = 0, count = 0;
    for (const char* end; (end = strchr(text, '/')); text = end + 1, count++)
        widest = std::max(widest, int(end - text));
    const int rest = int(strlen(text));
    if (lines) *lines = count + std::max((rest + limit - 1) / limit, 1);
    return std::max(widest, std::min(rest, limit));
}

const BoxRecord* box_open(int width, int row, const char* text, int attribute) {
    const int limit = WidthLimit();
    int measured = 0;
    box_measure(text, &measured);
    if (width > limit) measured += width / limit;
    // The text can need more lines than box_measure has returned, because lines are split at blanks.
    const Lines lines = Wrap(text, size_t(limit), "/");
    // kLeastHeight already includes one line of text, so three lines give 4 + 3 - 1 = 6.
    const int height = kLeastHeight + std::max(measured, int(lines.size())) - 1;

    // The top border is two rows above `row`, so the first line of text is at row - 1 unless Place
    // moves the box.
    BoxRecord box = Place(std::min(width, limit), row - 2, height);
    SaveScreenUnder(box);
    box_scroll(box.top, box.left, box.bottom, box.right, 0, attribute);
    box_plain_frame(box.top, box.left, box.bottom, box.right, kLineDouble);
    DrawSeparator(box);
    box_shadow(box.top, box.left, box.bottom, box.right, box_get_shadow());
    WriteLines(box, lines);
    // The caller gets a pointer to the shared record, which the next box_open overwrites.
    current = box;
    return &current;
}

void box_close() {
    if (!current.saved) return;
    box_restore_rect(current.top, current.left, current.savedBottom, current.savedRight, current.saved);
    // Clearing the pointer makes a second box_close do nothing.
    box_free(std::exchange(current.saved, nullptr));
}

int box_message(const char* format, ...) {
    BOX_FORMAT(text, format, format);
    return ShowMessage(text, defaultRow);
}

int box_message_at(const char* format, int row, ...) {
    BOX_FORMAT(text, format, row);
    return ShowMessage(text, row);
}

// Does not return, so the screen under the box is not saved. Slashes do not break lines here,
// which keeps paths in one piece.
void box_fatal(const char* format, ...) {
    BOX_FORMAT(text, format, format);
    box_busy_stop();
    const int limit = WidthLimit() + 3;
    const Lines lines = Wrap(text, size_t(limit), "");
    const int more = std::max(int(lines.size()) - 1, 0);
    const int width = std::min(int(std::max(strlen(text), strlen(Prompt()))), limit);
    // The top moves up by as many rows as the height grows, so the bottom stays in place. If the
    // last row is 24, one line gives rows 16 to 20 and three lines give rows 14 to 20.
    const BoxRecord box = Place(width, box_last_row() - kRowsFromBottom - 2 - more, kLeastHeight + more);

    box_plain_frame(box.top, box.left, box.bottom, box.right, kLineDouble);
    box_scroll_plain(box.top, box.left, box.bottom, box.right, 0);
    box_hline(box.bottom - 2, box.left, box.right, kLineSingle);
    WriteLines(box, lines);
    PromptForKey(box, kAttrFatal);
    box_cursor_type(kCursorNormal);
    box_cursor_pos(std::min(kRowAfterFatal, box_last_row()), 0);
    exit(1);
}

void box_beep(int count) {
    constexpr int kHigh = 2100, kLow = 1000, kMilliseconds = 20;
    // Only a beep word of exactly 1 permits sound. A count of 3 gives six tones, and a count of 0
    // or less gives none.
    for (; box_attr_table()->beep == 1 && count > 0; count--) {
        box_tone(kHigh, kMilliseconds);
        box_tone(kLow, kMilliseconds);
    }
}

// Neither argument may be negative, because the conversion to unsigned would turn it into a huge
// number.
void box_tone(int frequency, int milliseconds) { DosBeep(uint32_t(frequency), uint32_t(milliseconds)); }
void box_sleep(int milliseconds) { platform::Wait(uint32_t(milliseconds)); }

void box_no_hard_errors() {}
void box_nop() {}
