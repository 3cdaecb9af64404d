// Most of this is for plug-ins; the program itself uses the standard library where that has the same.
//
// Memory blocks, texts, numbers as text, and the time.
//
// The functions that resemble those of <cstring> accept null pointers, with the results given
// in their comments. Characters are classed as plain ASCII, whatever the locale.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// --- Memory ----------------------------------------------------------------

VELX_API void RTmemclear(void* block, size_t size);
VELX_API void* RTmemset(void* block, int byte, size_t size);
VELX_API void* RTmemmove(void* to, const void* from, size_t size); // null source: zeros
VELX_API void* RTmemcpy(void* to, const void* from, size_t size);  // null source: zeros
VELX_API int RTmemcmp(const void* a, const void* b, size_t size);  // null a: 0; otherwise null b: 1
VELX_API void* RTmemchr(const void* block, int byte, size_t size);

// The first and the last place where a pattern occurs, or null.
VELX_API void* RTmemsubmem(const void* block, size_t size, const void* pattern, size_t patternSize);
VELX_API void* RTmemrsubmem(const void* block, size_t size, const void* pattern, size_t patternSize);

// --- Texts -----------------------------------------------------------------

VELX_API int32_t RTstrlen(const char* text);
VELX_API char* RTstrcpy(char* to, const char* from);
VELX_API char* RTstrncpy(char* to, const char* from, size_t count);
VELX_API char* RTstrcat(char* to, const char* from);
VELX_API char* RTstrncat(char* to, const char* from, size_t count);
VELX_API int RTstrcmp(const char* a, const char* b); // null a: 0; otherwise null b: 1
VELX_API int RTstrncmp(const char* a, const char* b, size_t count);
VELX_API int RTstrcasecmp(const char* a, const char* b); // a null: 1 when only b is null, otherwise 0
VELX_API int RTstrncasecmp(const char* a, const char* b, size_t count); // null a: 0; otherwise null b: 1
VELX_API char* RTstrchr(const char* text, int c);
VELX_API char* RTstrrchr(const char* text, int c);
VELX_API char* RTstrstr(const char* text, const char* pattern);

VELX_API char* RTallocstrcpy(const char* text);     // null when there is no memory
VELX_API char* RTSureAllocstrcpy(const char* text); // raises

VELX_API int _RTsprintf(char* buffer, const char* format, ...) __attribute__((format(printf, 2, 3)));

// Upper case in place, by the process code page; returns the length.
VELX_API int32_t RTuppercase(char* text);

constexpr bool RTisdigit(int c) { return c >= '0' && c <= '9'; }
constexpr bool RTisalpha(int c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }
constexpr bool RTisalnum(int c) { return RTisdigit(c) || RTisalpha(c); }
constexpr bool RTisspace(int c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

// --- Numbers ---------------------------------------------------------------

// Decimal text; cut when the buffer is too small.
VELX_API void Int32ToCString(int32_t value, char* buffer, int32_t size);
VELX_API void Uns32ToCString(uint32_t value, char* buffer, int32_t size);
VELX_API void Int16ToCString(int16_t value, char* buffer, int32_t size);
VELX_API void Uns16ToCString(uint16_t value, char* buffer, int32_t size);

// Skips white space, reads a number with or without a sign and returns what follows it.
// A number that does not fit becomes INT32_MAX or INT32_MIN.
VELX_API const char* RTScanInt32(const char* text, int32_t* value);

VELX_API int32_t CStringToInt32(const char* text);
VELX_API uint32_t CStringToUns32(const char* text);
VELX_API int16_t CStringToInt16(const char* text);  // the nearest that fits
VELX_API uint16_t CStringToUns16(const char* text); // the same above, but negative ones wrap

VELX_API int32_t RTrand(); // 0 to 32767
VELX_API void RTsrand(uint32_t seed);

// The application's anchor block in the window system; its shell sets it.
VELX_API uint32_t habGlobal;

VELX_API void os_beep(); // the window system's alarm for errors

// --- Time ------------------------------------------------------------------

struct PDTimeRec {
    int16_t year, month, day; // 1998, 1-12, 1-31
    int16_t hour, minute, second;
    int16_t millisecond;
    int16_t weekDay; // 1 is Sunday
    int16_t zone;    // only in dates that were read from a text
};

VELX_API uint32_t RTTicks();              // of 16 milliseconds; differences hold across the wrap
VELX_API int64_t RTSecs();                // since 1970
VELX_API void RTGetTime(PDTimeRec* time); // local time; leaves the zone alone
