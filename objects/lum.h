// The declarations of all functions in the host function table "Lum", for plug-ins.
// support/extensions/plugin.h shows how a plug-in calls them.
#pragma once

#include "objects/containers.h"
#include "objects/document.h"
#include "objects/files/save.h"
#include "objects/security/encryption.h"
#include "objects/streams/stream_data.h"
