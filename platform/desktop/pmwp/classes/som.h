// What a class library needs besides its classes: the names that it exports, and the trace of its methods.
#pragma once

#include "platform/control/api.h"

class M_WPObject;

struct SOMCLASSDATA {
    M_WPObject* classObject = nullptr; // null until the class is created
};

inline constexpr int kSomMajorVersion = 1, kSomMinorVersion = 2;

// Defines the six names that a library exports for a class and its metaclass. Here, both are one object,
// which NAMENewClass creates and the shell owns.
#define SOM_CLASS(NAME, METACLASS)                                                                           \
    VELX_API SOMCLASSDATA NAME##ClassData, NAME##CClassData, M_##NAME##ClassData, M_##NAME##CClassData;      \
    SOMCLASSDATA NAME##ClassData, NAME##CClassData, M_##NAME##ClassData, M_##NAME##CClassData;               \
    VELX_API M_WPObject* NAME##NewClass(int major, int minor) {                                              \
        if (major && (major != kSomMajorVersion || minor > kSomMinorVersion)) return nullptr;                \
        NAME##ClassData = NAME##CClassData = M_##NAME##ClassData = M_##NAME##CClassData = {new METACLASS};   \
        return NAME##ClassData.classObject;                                                                  \
    }                                                                                                        \
    VELX_API M_WPObject* M_##NAME##NewClass(int major, int minor) {                                          \
        return NAME##ClassData.classObject ? NAME##ClassData.classObject : NAME##NewClass(major, minor);     \
    }

// Returns the number in the environment variable SOM_TRACELEVEL, or 0.
VELX_TYPE int somTraceLevel();
// Prints to the standard error stream.
VELX_TYPE void somPrintf(const char* format, ...) __attribute__((format(printf, 1, 2)));

// At a trace level above 0, prints the caller as: "source": LINE:<tab>In className:prefixMethod
VELX_TYPE void somTraceMethod(const char* source, const char* className, const char* prefix,
                              const char* method = __builtin_FUNCTION(), int line = __builtin_LINE());
