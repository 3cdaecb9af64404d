/*
 * Converts dates between text and a record, and copies entries of information dictionaries. One
 * table of fields drives both directions, so reading and writing share the order, widths and
 * limits.
 */
#include "docmodel/dates.h"

#include "docmodel/records.h"
#include "objects/containers.h"

#include <cstdio>
#include <cstring>

namespace {

// The fields of a date in the order in which a text such as "D:19970315103000" has them, with their numbers
// of digits and their limits.
const struct {
    int16_t PDTimeRec::*field;
    int digits, lowest, highest;
} fields[] = {
    {&PDTimeRec::year, 4, 0, 9999}, {&PDTimeRec::month, 2, 1, 12},  {&PDTimeRec::day, 2, 1, 31},
    {&PDTimeRec::hour, 2, 0, 23},   {&PDTimeRec::minute, 2, 0, 59}, {&PDTimeRec::second, 2, 0, 59},
};

} // namespace

RTBool PDStringToTimeRec(const char* text, PDTimeRec* date) {
    *date = {};
    // Fields missing at the end keep their start values, and month and day have no 0: "D:1997"
    // becomes the first of January, 0:00:00.
    date->month = date->day = 1;
    std::string_view rest = text;
    if (rest.starts_with("D:")) rest.remove_prefix(2);
    for (const auto& [field, digits, lowest, highest] : fields) {
        // Too few characters for the next field end the date. Only the year is required.
        if (rest.size() < size_t(digits)) return field != &PDTimeRec::year;
        int value = 0;
        for (char c : rest.substr(0, size_t(digits))) {
            if (c < '0' || c > '9') return false;
            value = 10 * value + (c - '0');
        }
        // Each field is held to its own limits; the day is not compared with the month.
        if (value < lowest || value > highest) return false;
        date->*field = int16_t(value);
        rest.remove_prefix(size_t(digits));
    }
    date->zone = -48; // the time zone in the text is ignored
    return true;
}

void PDTimeRecToString(const PDTimeRec* date, char* buffer, int32_t size) {
    std::string text = "D:";
    for (const auto& [field, digits, lowest, highest] : fields) {
        const int value = date->*field;
        char number[16];
        snprintf(number, sizeof number, "%0*d", digits, value);
        // An empty text stays empty: after a month of 13, the valid fields that follow cannot
        // start it again.
        text = value < lowest || value > highest || text.empty() ? std::string() : text + number;
    }
    if (buffer) PDCopyText(text, buffer, size);
}

int32_t PDGetInfo(LumObj info, const char* key, char* buffer, int32_t size) {
    if (!LumObjIs(info, kLumDict)) return 0;
    int32_t length = 0;
    const uint8_t* text = LumDictGetInfoEntry(info, key, &length);
    // Pointer and length go together, so the entry needs no zero at its end.
    return text ? PDCopyText({reinterpret_cast<const char*>(text), size_t(length)}, buffer, size) : 0;
}
