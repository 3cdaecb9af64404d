// Reads and writes the preferences of plug-ins in the viewer's preferences file, NOVAPAGE.INI.
//
//     PlugSupPrefs prefs("Properties");
//     prefs.Write("Size", "db", {5, true});          the entry's text is "5 Y"
//     prefs.Read("Size", "db", {&size, &marked});
//
// The format, here "db", has a letter for each value of the entry:
//
//     d  int16_t     l  int32_t     x  Fixed, as 1.5000     f  float, likewise
//     b  bool or RTBool, as Y or N                          s  a text; it takes the rest of the entry
#pragma once

#include "platform/profile/profile.h"

#include <initializer_list>
#include <string>
#include <variant>

inline constexpr const char* kPlugSupGeneral = "General";
inline constexpr int kPlugSupNoIndex = -1;

struct PlugSupPrefValue {
    PlugSupPrefValue(int32_t value) : number(value) {}
    PlugSupPrefValue(double value) : number(value) {}
    PlugSupPrefValue(std::string value) : text(std::move(value)) {}
    PlugSupPrefValue(const char* value) : text(value) {}
    double number = 0;
    std::string text;
};
using PlugSupPrefTarget = std::variant<bool*, int16_t*, int32_t*, float*, std::string*>;

// One section of the preferences file. The destructor closes the file.
class PlugSupPrefs {
public:
    explicit PlugSupPrefs(std::string section) : section_(std::move(section)) {}
    ~PlugSupPrefs();
    PlugSupPrefs(const PlugSupPrefs&) = delete;

    // Read copies the values in an entry to `targets`. If the entry is missing or empty, it returns false and
    // leaves the targets unchanged. With an `index`, the key of the entry is "KEY-INDEX".
    bool Read(const char* key, std::string_view format, std::initializer_list<PlugSupPrefTarget> targets,
              int index = kPlugSupNoIndex);
    bool Write(const char* key, std::string_view format, std::initializer_list<PlugSupPrefValue> values,
               int index = kPlugSupNoIndex);

    // Returns the value of a Boolean entry, or `missing` if there is no such entry.
    bool Flag(const char* key, bool missing);

private:
    HINI Profile();

    std::string section_;
    HINI profile_ = 0;
};

std::string PlugSupGetSystemDir(); // "C:\OS2\"
bool PlugSupFileExists(std::string_view path);
bool PlugSupPrefExists();
