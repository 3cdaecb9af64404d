// Functions for memory blocks, texts, numbers and the time, mostly for programs that link to the core
// library. The suite itself uses the standard library where possible.
//
// The functions that resemble those of <cstring> accept null pointers. Those that compare return 0 if `a` is
// null, and 1 if only `b` is null. Characters are classified as in ASCII, whatever the locale.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// --- Memory ----------------------------------------------------------------

VELX_API void RTmemclear(void* block, size_t size);
VELX_API void* RTmemset(void* block, int byte, size_t size);
VELX_API void* RTmemmove(void* to, const void* from, size_t size); // fills `to` with zeros if `from` is null
VELX_API void* RTmemcpy(void* to, const void* from, size_t size);  // fills `to` with zeros if `from` is null
VELX_API int RTmemcmp(const void* a, const void* b, size_t size);
VELX_API void* RTmemchr(const void* block, int byte, size_t size);

// These functions find the first or the last occurrence of a pattern in a block. They return null if there is
// none.
VELX_API void* RTmemsubmem(const void* block, size_t size, const void* pattern, size_t patternSize);
VELX_API void* RTmemrsubmem(const void* block, size_t size, const void* pattern, size_t patternSize);

// --- Texts -----------------------------------------------------------------

VELX_API int32_t RTstrlen(const char* text);
VELX_API char* RTstrcpy(char* to, const char* from);
VELX_API char* RTstrncpy(char* to, const char* from, size_t count);
VELX_API char* RTstrcat(char* to, const char* from);
VELX_API char* RTstrncat(char* to, const char* from, size_t count);
VELX_API int RTstrcmp(const char* a, const char* b);
VELX_API int RTstrncmp(const char* a, const char* b, size_t count);
VELX_API int RTstrcasecmp(const char* a, const char* b);
VELX_API int RTstrncasecmp(const char* a, const char* b, size_t count);
VELX_API char* RTstrchr(const char* text, int c);
VELX_API char* RTstrrchr(const char* text, int c);
VELX_API char* RTstrstr(const char* text, const char* pattern);

VELX_API char* RTallocstrcpy(const char* text);     // returns null if there is no memory
VELX_API char* RTSureAllocstrcpy(const char* text); // raises kErrorOutOfMemory instead

VELX_API int _RTsprintf(char* buffer, const char* format, ...) __attribute__((format(printf, 2, 3)));

// Converts a text to upper case in place, according to the process code page. Returns the length of the text.
VELX_API int32_t RTuppercase(char* text);

constexpr bool RTisdigit(int c) { return c >= '0' && c <= '9'; }
constexpr bool RTisalpha(int c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }
constexpr bool RTisalnum(int c) { return RTisdigit(c) || RTisalpha(c); }
constexpr bool RTisspace(int c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

// --- Numbers ---------------------------------------------------------------

// These functions write a number to `buffer` as decimal text. If the text does not fit into `size` bytes, it
// is cut off.
VELX_API void Int32ToCString(int32_t value, char* buffer, int32_t size);
VELX_API void Uns32ToCString(uint32_t value, char* buffer, int32_t size);
VELX_API void Int16ToCString(int16_t value, char* buffer, int32_t size);
VELX_API void Uns16ToCString(uint16_t value, char* buffer, int32_t size);

// Reads a decimal number, which may have a sign and may follow white space. Returns the address of the text
// after the number. If the number without its sign is INT32_MAX or more, the result is INT32_MAX, or
// INT32_MIN after a minus sign.
VELX_API const char* RTScanInt32(const char* text, int32_t* value);

VELX_API int32_t CStringToInt32(const char* text);
VELX_API uint32_t CStringToUns32(const char* text); // at most INT32_MAX; negative numbers wrap around
VELX_API int16_t CStringToInt16(const char* text);  // a number that is out of range becomes the nearest limit
VELX_API uint16_t CStringToUns16(const char* text); // at most 65535; negative numbers wrap around

VELX_API int32_t RTrand(); // 0 to 32767
VELX_API void RTsrand(uint32_t seed);

// The application's anchor block, which is its handle in the window system, or 0 if it is not set.
VELX_API uint32_t habGlobal;

VELX_API void os_beep(); // plays the window system's sound for errors

// --- Time ------------------------------------------------------------------

struct PDTimeRec {
    int16_t year, month, day; // 1998, 1-12, 1-31
    int16_t hour, minute, second;
    int16_t millisecond;
    int16_t weekDay; // 1 is Sunday
    int16_t zone;    // only set in dates that were read from text
};

VELX_API uint32_t RTTicks();              // ticks of 16 ms; wraps around, but differences remain right
VELX_API int64_t RTSecs();                // seconds since 1970
VELX_API void RTGetTime(PDTimeRec* time); // stores the local time; does not change `zone`
