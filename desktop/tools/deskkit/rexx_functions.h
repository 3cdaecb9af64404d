// Internal to desktop/tools/deskkit.
// The functions that DESKKIT provides to REXX scripts. docs/desktop-tools.md explains how to call them.
#pragma once

#include "platform/rexx/rexx.h"

using RexxEntryPoint = std::remove_pointer_t<platform::RexxHandler>;

#define FUNCTION(name, exported, ordinal) VELX_API RexxEntryPoint name;
#include "desktop/tools/deskkit/function_list.h"
#undef FUNCTION
