// Functions that mostly exist for programs that link to the core library.
#include "support/util.h"

#include "platform/control/clock.h"
#include "platform/control/notices.h"
#include "platform/control/text/code_page.h"
#include "support/memory.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <ctime>

// --- Memory ----------------------------------------------------------------

void RTmemclear(void* block, size_t size) { RTmemset(block, 0, size); }

void* RTmemset(void* block, int byte, size_t size) {
    return block ? std::memset(block, byte, size) : nullptr;
}

void* RTmemmove(void* to, const void* from, size_t size) {
    if (!to || !from) return RTmemset(to, 0, size);
    return std::memmove(to, from, size);
}

void* RTmemcpy(void* to, const void* from, size_t size) { return RTmemmove(to, from, size); }

int RTmemcmp(const void* a, const void* b, size_t size) { return !a ? 0 : !b ? 1 : std::memcmp(a, b, size); }

void* RTmemchr(const void* block, int byte, size_t size) {
    return block ? const_cast<void*>(std::memchr(block, byte, size)) : nullptr;
}

void* RTmemsubmem(const void* block, size_t size, const void* pattern, size_t patternSize) {
    return memmem(block, size, pattern, patternSize);
}

void* RTmemrsubmem(const void* block, size_t size, const void* pattern, size_t patternSize) {
    auto* bytes = static_cast<const uint8_t*>(block);
    for (size_t places = size < patternSize ? 0 : size - patternSize + 1; places > 0; places--)
        if (std::memcmp(bytes + places - 1, pattern, patternSize) == 0)
            return const_cast<uint8_t*>(bytes + places - 1);
    return nullptr;
}

// --- Texts -----------------------------------------------------------------

namespace {

int UpperCase(char c) { return c >= 'a' && c <= 'z' ? c - 'a' + 'A' : uint8_t(c); }

} // namespace

int32_t RTstrlen(const char* text) { return text ? int32_t(std::strlen(text)) : 0; }
char* RTstrcpy(char* to, const char* from) { return to && from ? std::strcpy(to, from) : to; }
char* RTstrncpy(char* to, const char* from, size_t count) {
    return to && from ? std::strncpy(to, from, count) : to;
}
char* RTstrcat(char* to, const char* from) { return to && from ? std::strcat(to, from) : to; }
char* RTstrncat(char* to, const char* from, size_t count) {
    return to && from ? std::strncat(to, from, count) : to;
}
int RTstrcmp(const char* a, const char* b) { return !a ? 0 : !b ? 1 : std::strcmp(a, b); }
int RTstrncmp(const char* a, const char* b, size_t count) {
    return !a ? 0 : !b ? 1 : std::strncmp(a, b, count);
}

int RTstrcasecmp(const char* a, const char* b) {
    if (!a || !b) return a != nullptr;
    return RTstrncasecmp(a, b, SIZE_MAX);
}

int RTstrncasecmp(const char* a, const char* b, size_t count) {
    if (!a || !b) return a != nullptr;
    for (; count > 0; count--, a++, b++) {
        int difference = UpperCase(*a) - UpperCase(*b);
        if (difference != 0 || *a == 0) return difference;
    }
    return 0;
}

char* RTstrchr(const char* text, int c) { return text ? const_cast<char*>(std::strchr(text, c)) : nullptr; }
char* RTstrrchr(const char* text, int c) { return text ? const_cast<char*>(std::strrchr(text, c)) : nullptr; }
char* RTstrstr(const char* text, const char* pattern) {
    return text && pattern ? const_cast<char*>(std::strstr(text, pattern)) : nullptr;
}

char* RTallocstrcpy(const char* text) {
    int32_t size = RTstrlen(text) + 1;
    return static_cast<char*>(RTmemcpy(RTmalloc(size), text, size));
}
char* RTSureAllocstrcpy(const char* text) {
    int32_t size = RTstrlen(text) + 1;
    return static_cast<char*>(RTmemcpy(RTSureMalloc(size), text, size));
}

int _RTsprintf(char* buffer, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    int length = std::vsprintf(buffer, format, arguments);
    va_end(arguments);
    return length;
}

int32_t RTuppercase(char* text) {
    platform::UpperCase(text);
    return RTstrlen(text);
}

// --- Numbers ---------------------------------------------------------------

void Int32ToCString(int32_t value, char* buffer, int32_t size) {
    if (size > 0) std::snprintf(buffer, size, "%d", value);
}
void Uns32ToCString(uint32_t value, char* buffer, int32_t size) {
    if (size > 0) std::snprintf(buffer, size, "%u", value);
}
void Int16ToCString(int16_t value, char* buffer, int32_t size) { Int32ToCString(value, buffer, size); }
void Uns16ToCString(uint16_t value, char* buffer, int32_t size) { Uns32ToCString(value, buffer, size); }

const char* RTScanInt32(const char* text, int32_t* value) {
    while (RTisspace(*text)) text++;
    bool negative = *text == '-';
    if (*text == '-' || *text == '+') text++;
    int64_t magnitude = 0;
    for (; RTisdigit(*text); text++) magnitude = std::min<int64_t>(magnitude * 10 + (*text - '0'), INT32_MAX);
    if (magnitude == INT32_MAX)
        *value = negative ? INT32_MIN : INT32_MAX;
    else
        *value = int32_t(negative ? -magnitude : magnitude);
    return text;
}

int32_t CStringToInt32(const char* text) {
    int32_t value;
    RTScanInt32(text, &value);
    return value;
}
uint32_t CStringToUns32(const char* text) { return uint32_t(CStringToInt32(text)); }
int16_t CStringToInt16(const char* text) { return int16_t(std::clamp(CStringToInt32(text), -32768, 32767)); }
uint16_t CStringToUns16(const char* text) { return uint16_t(std::min(CStringToInt32(text), 65535)); }

namespace {
uint32_t randomState = 1;
}

int32_t RTrand() {
    randomState = randomState * 1103515245 + 12345;
    return randomState >> 16 & 0x7FFF;
}
void RTsrand(uint32_t seed) { randomState = seed; }

uint32_t habGlobal = 0;

void os_beep() { platform::SoundAlarm(); }

// --- Time ------------------------------------------------------------------

uint32_t RTTicks() { return uint32_t(platform::Milliseconds() / 16); }
int64_t RTSecs() { return platform::Seconds(); }

void RTGetTime(PDTimeRec* time) {
    time_t now = platform::Seconds();
    tm local;
    localtime_r(&now, &local);
    *time = {int16_t(local.tm_year + 1900),
             int16_t(local.tm_mon + 1),
             int16_t(local.tm_mday),
             int16_t(local.tm_hour),
             int16_t(local.tm_min),
             int16_t(local.tm_sec),
             0,
             int16_t(local.tm_wday + 1),
             time->zone};
}
