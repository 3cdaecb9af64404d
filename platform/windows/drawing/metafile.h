// Metafiles: pictures recorded with their place and size, to be shown by another program.
#pragma once

#include "platform/windows/drawing/device.h"

VELX_API bool GpiSaveMetaFile(HMF metafile, const char* path); // a drive path; the handle ends
VELX_API HMF GpiLoadMetaFile(const char* path);
VELX_API bool GpiPlayMetaFile(HPS ps, HMF metafile, const RECTL* target); // null: where it was recorded
VELX_API bool GpiDeleteMetaFile(HMF metafile);
