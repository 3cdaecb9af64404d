// Loads libraries of the host when their first function is called.
//
// Loading the library for the real screen, for example, takes longer than drawing a page. The build provides
// the headers of such a library, but does not link to it (late_library in cmake/folders.cmake). The code that
// uses the library declares each function again, in its own namespace:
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

    // Returns false if the library cannot be loaded. LateLibraryProblem then returns the reason.
    VELX_TYPE bool Load();

    // Returns the address of a function, and loads the library if necessary. Ends the process if the library
    // cannot be loaded or lacks the function.
    VELX_TYPE void* Find(const char* function);

private:
    const char* hostName_;
    std::atomic<void*> handle_ = nullptr;
};

// The host loader's message for the last library that could not be loaded, in UTF-8, or an empty text.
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
