// For tests: random damage to texts in PDF syntax. It is the same in every run.
#pragma once

#include <cstdlib>
#include <random>
#include <string>
#include <vector>

class Damage {
public:
    // `words` are inserted into texts, in addition to the usual brackets and numbers.
    explicit Damage(std::initializer_list<std::string> words = {}) { words_.insert(words_.end(), words); }

    // Returns the number of rounds of a test: `usual`, or that in the environment variable VELLIXA_ROUNDS.
    static int Rounds(int usual) {
        const char* wanted = getenv("VELLIXA_ROUNDS");
        return wanted ? atoi(wanted) : usual;
    }

    std::string To(std::string text, unsigned least = 1, unsigned most = 4) {
        for (auto count = least + random_() % (most - least + 1); count > 0 && !text.empty(); count--) {
            const size_t place = random_() % text.size(), length = random_() % 12;
            const std::string& word = words_[random_() % words_.size()];
            switch (random_() % 5) {
            case 0: text[place] = char(random_()); break;
            case 1: text.erase(place, length); break;
            case 2: text.insert(place, text.substr(random_() % text.size(), random_() % 40)); break;
            case 3: text.insert(place, word); break;
            case 4: text.replace(place, length, word); break;
            }
        }
        return text;
    }

private:
    std::vector<std::string> words_ = {"<<", ">>", "[",  "]",     "(",        ")",
                                       "/",  "%",  "-1", " -0. ", "99999999", " 99999999999 "};
    std::mt19937 random_{1};
};
