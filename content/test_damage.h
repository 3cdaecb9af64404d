// For the tests: random damage to the text of contents and dictionaries.
#pragma once

#include <cstdlib>
#include <random>
#include <string>

class Damage {
public:
    // VELLIXA_ROUNDS makes a test as thorough as one likes.
    static int Rounds(int usual) {
        const char* wanted = getenv("VELLIXA_ROUNDS");
        return wanted ? atoi(wanted) : usual;
    }

    std::string To(std::string text) {
        for (int count = int(random_() % 4); count >= 0 && !text.empty(); count--) {
            const size_t place = random_() % text.size(), length = random_() % 12;
            switch (random_() % 4) {
            case 0: text[place] = char(random_()); break;
            case 1: text.erase(place, length); break;
            case 2: text.insert(place, text.substr(random_() % text.size(), length)); break;
            case 3: text.insert(place, kSigns[random_() % std::size(kSigns)]); break;
            }
        }
        return text;
    }

private:
    static constexpr const char* kSigns[] = {" q", " Q ",           "[",    "]", "(", "<<",
                                             ">>", " 99999999999 ", " -0.", "/", "%"};
    std::mt19937 random_{1};
};
