// Internal to desktop/tools/deskkit.
// The functions for REXX scripts; docs/desktop-tools.md explains how to call them.
#pragma once

#include "platform/rexx/rexx.h"

using RexxEntryPoint = std::remove_pointer_t<platform::RexxHandler>;

VELX_API RexxEntryPoint DeskKitLoadFuncs;
VELX_API RexxEntryPoint DeskKitQueryObject;
VELX_API RexxEntryPoint DeskKitFolderContent;
VELX_API RexxEntryPoint DeskKitSetObjectData;
VELX_API RexxEntryPoint DeskKitVersion;
VELX_API RexxEntryPoint DeskKitUnloadByTrap;
