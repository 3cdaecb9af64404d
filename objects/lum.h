// The declarations of everything in the table "Lum". A plug-in gets at the functions as
// support/extensions/plugin.h shows, with objects/lum_list.h.
#pragma once

#include "objects/containers.h"
#include "objects/document.h"
#include "objects/files/save.h"
#include "objects/security/encryption.h"
#include "objects/streams/stream_data.h"
