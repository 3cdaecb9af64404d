// Executes the commands in its arguments for the tests of the boxes library, and prints their results in
// hexadecimal.
#include "desktop/tools/boxes/boxes.h"
#include "desktop/tools/boxes/keys.h"
#include "desktop/tools/boxes/screen.h"

#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

namespace {

// A key hook that first supplies the key "h", and then discards "x" and replaces "a" by "b".
int Hook(int key) {
    static bool supplied = false;
    if (!supplied) return supplied = true, 'h';
    return key == 'x' ? 0 : key == 'a' ? 'b' : key;
}

void Do(const std::string& command, const char* text, std::vector<int>* results) {
    if (command == "english") box_set_language(kBoxEnglish);
    if (command == "mouse") box_mouse_init();
    if (command == "shadow") box_set_shadow(kAttrMarked);
    if (command == "arrows") box_set_arrow_remap(true);
    if (command == "keypad") box_keep_keypad_enter(true);
    if (command == "hook") box_set_key_hook(Hook);
    if (command == "busy") box_busy("%s", text);
    if (command == "fatal") box_fatal("%s", text);
    if (command == "message") results->push_back(box_message("%s", text));
    if (command == "ask") results->push_back(box_ask("Sure?", 8, atoi(text)));
    if (command == "peek") results->push_back(box_peek_key());
    for (int key; command == "keys" && (key = box_get_key()) && key != 'q';) results->push_back(key);
}

} // namespace

int main(int count, char** words) {
    box_init();
    box_frame(0, 0, box_last_row(), box_last_col(), kLineDouble);
    std::vector<int> results;
    for (int i = 1; i < count; i++) {
        const std::string word = words[i], command = word.substr(0, word.find('='));
        Do(command, word.c_str() + std::min(command.size() + 1, word.size()), &results);
    }
    box_cursor_pos(1, 1);
    printf("results");
    for (int result : results) printf(" %X", result);
    printf(".\n");
}
