// VELX_API in front of a declaration exports the function from its shared library, under its undecorated
// name.
#pragma once

#define VELX_API extern "C" __attribute__((visibility("default")))

// VELX_TYPE exports a C++ type or function under its C++ name. Use it for exception types, classes with
// virtual functions, and overloaded functions of the platform layer.
#define VELX_TYPE __attribute__((visibility("default")))
