// A text that is being edited, with its selection and the changes for undo. Positions are counted in bytes.
// They are never inside a character or a line end (CR LF).
// Internal to platform/windows/controls.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

class TextModel {
public:
    TextModel() = default;
    TextModel(const TextModel&) = delete;
    ~TextModel();

    const std::string& Text() const { return text_; }
    size_t Size() const { return text_.size(); }
    size_t Cursor() const { return cursor_; }
    size_t Anchor() const { return anchor_; }
    size_t From() const { return cursor_ < anchor_ ? cursor_ : anchor_; }
    size_t To() const { return cursor_ < anchor_ ? anchor_ : cursor_; }
    bool Selected() const { return cursor_ != anchor_; }
    std::string Selection() const { return text_.substr(From(), To() - From()); }

    void Set(std::string_view text); // earlier changes can no longer be undone
    void Select(size_t anchor, size_t cursor);

    // Replaces the selection by as much of a text as `limit` allows. Returns false if nothing of it fits. If
    // `typed` is true, the user has typed the text. Undo takes back typed text word by word.
    bool Insert(std::string_view with, bool typed = false);

    bool CanUndo() const { return done_ > 0; }
    bool CanRedo() const { return done_ < changes_.size(); }
    bool Undo();
    bool Redo();

    size_t Next(size_t at) const;
    size_t Previous(size_t at) const;
    size_t NextWord(size_t at) const;
    size_t PreviousWord(size_t at) const;
    void SelectWord(size_t at);
    size_t Snap(size_t at) const; // the nearest valid position at or before `at`

    size_t limit = SIZE_MAX;
    // Whether the text is a password. If so, there is no undo, and unused memory is overwritten.
    bool secret = false;

private:
    struct Change {
        size_t at;
        std::string removed, inserted;
        size_t anchor, cursor; // the selection before the change
        bool typed;
    };
    enum Kind { Space, Word, Other };
    Kind KindAt(size_t at) const;
    size_t LineStart(size_t at) const;
    void Remember(size_t from, size_t to, std::string_view inserted, bool typed);
    void Put(size_t from, size_t to, std::string_view with);

    std::string text_;
    size_t cursor_ = 0, anchor_ = 0;
    std::vector<Change> changes_;
    size_t done_ = 0;
};

} // namespace platform
