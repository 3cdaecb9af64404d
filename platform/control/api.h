// Marks what a module exports: VELX_API in front of a declaration makes
// the name visible outside the module, undecorated.
#pragma once

#define VELX_API extern "C" __attribute__((visibility("default")))

// For C++ types and functions that cross modules with their C++ names: exception
// types, classes with virtual functions, overloaded functions of the platform layer.
#define VELX_TYPE __attribute__((visibility("default")))
