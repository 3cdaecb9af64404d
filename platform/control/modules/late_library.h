// Libraries of the host that are loaded when their first function is called.
//
// The real screen alone brings some fifty libraries along, and loading them takes longer than
// drawing a page. A program that never calls one of them should not have to wait for it. The
// build gives such a library's headers and does not link it (late_library in
// cmake/folders.cmake). Its user declares each function again, in a namespace of its own, and
// calls it as usual:
//
//     constinit platform::LateLibrary png("libpng16.so.16");
//     LATE_FUNCTION(png, png_read_info);
//     if (!png.Load()) return false;
//     ... png_read_info(reader, info);
#pragma once

#include "platform/control/api.h"

#include <atomic>
#include <string>

namespace platform {

class LateLibrary {
public:
    explicit constexpr LateLibrary(const char* hostName) : hostName_(hostName) {}

    // False when the host lacks the library; LateLibraryProblem then says why.
    VELX_TYPE bool Load();

    // Requires that the library can be loaded and has the function.
    VELX_TYPE void* Find(const char* function);

private:
    const char* hostName_;
    std::atomic<void*> handle_ = nullptr;
};

// The host loader's error message for the last library that could not be loaded, in UTF-8, or an empty text.
VELX_TYPE std::string LateLibraryProblem();

template <class Function> class LateFunction {
public:
    constexpr LateFunction(LateLibrary& library, const char* name) : library_(library), name_(name) {}

    operator Function*() {
        if (!address_) address_ = library_.Find(name_);
        return reinterpret_cast<Function*>(address_.load());
    }

private:
    LateLibrary& library_;
    const char* name_;
    std::atomic<void*> address_ = nullptr;
};

} // namespace platform

#define LATE_FUNCTION(library, name)                                                                         \
    inline constinit platform::LateFunction<decltype(::name)> name(library, #name)
