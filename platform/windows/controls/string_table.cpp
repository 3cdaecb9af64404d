// A module's texts are read when the first one is requested, and kept in memory for each code page.
#include "platform/windows/controls/string_table.h"

#include "platform/control/text/code_page.h"
#include "platform/windows/controls/outline.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <unordered_map>

namespace platform {

namespace {

class StringTable {
public:
    // Reads the files 1, 2, 3 and so on up to the first number that is missing, so a file after a
    // gap is not read.
    explicit StringTable(Module* module) {
        for (int file = 1; Resource text = FindResource(module, kStringResource, file); file++)
            Read({static_cast<const char*>(text.data), text.size});
    }

    // Follows entries such as 61204 = 61210 until one has its own text. It gives up after 8
    // lookups, so entries that refer to each other in a circle give an empty text instead of an
    // endless loop.
    std::string Text(int id) const {
        constexpr int kLongestChain = 8;
        for (int step = 0; step < kLongestChain; step++) {
            auto found = entries_.find(id);
            if (found == entries_.end()) break;
            if (found->second.sameAs < 0) return found->second.text;
            id = found->second.sameAs;
        }
        return {};
    }

private:
    struct Entry {
        std::string text;
        int sameAs; // the number of the entry with the text; -1 if `text` is the text
    };

    void Read(std::string_view file) {
        // Until the first "base" line, numbers count from 0. After "base 13158 0", the text 2 is
        // stored as 13160 and as 2.
        std::vector<int> bases = {0};
        for (const OutlineNode& line : ParseOutline(file)) {
            if (line.Kind() == "base") {
                bases.clear();
                for (size_t word = 1; word < line.words.size(); word++) bases.push_back(line.Number(word, 0));
            } else if (int number = line.Number(0, -1); number >= 0) {
                for (int base : bases)
                    entries_.try_emplace(base + number, Entry{line.text, line.After("=", -1)});
            }
        }
    }

    std::unordered_map<int, Entry> entries_;
};

} // namespace

// The lock is held while a table is built, so two threads cannot build the same one twice. The
// text is returned as a copy. The map is never deleted, so it outlives the destructors that run at
// exit.
static std::string StoredText(Module* module, int id) {
    static std::mutex mutex;
    static auto* tables = new std::map<std::pair<Module*, int>, StringTable>;
    if (!module) return {};
    std::lock_guard lock(mutex);
    return tables->try_emplace({module, CodePage()}, module).first->second.Text(id);
}

std::string LoadText(Module* module, int id, std::initializer_list<std::string_view> details) {
    constexpr std::string_view kGap = "%s";
    std::string text = StoredText(module, id);
    size_t at = 0;
    for (std::string_view detail : details) {
        // The search goes on after the inserted detail, so a "%s" within a detail stays as it is.
        // Surplus details are ignored, and surplus gaps remain.
        at = text.find(kGap, at);
        if (at == text.npos) break;
        text.replace(at, kGap.size(), detail);
        at += detail.size();
    }
    return text;
}

} // namespace platform

int WinLoadString(platform::Module* module, int id, int size, char* buffer) {
    if (size <= 0 || !buffer) return 0;
    std::string text = platform::LoadText(module, id);
    // One byte is kept for the final 0: with a size of 4, "Error" becomes "Err" and the result is
    // 3.
    size_t length = text.copy(buffer, size_t(size) - 1);
    buffer[length] = 0;
    return int(length);
}
