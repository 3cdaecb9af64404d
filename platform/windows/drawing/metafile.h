// Metafiles: recorded pictures with their position and size, which another program can show.
#pragma once

#include "platform/windows/drawing/device.h"

// Saves a metafile to a file. `path` is a drive path such as C:\PICTURE.MET, not a path of the host such as
// /tmp/picture.met. If this function succeeds, the handle `metafile` becomes invalid.
VELX_API bool GpiSaveMetaFile(HMF metafile, const char* path);
VELX_API HMF GpiLoadMetaFile(const char* path);
// Draws the pictures of a metafile, scaled to fill `target`, or where they were recorded if `target` is null.
VELX_API bool GpiPlayMetaFile(HPS ps, HMF metafile, const RECTL* target);
VELX_API bool GpiDeleteMetaFile(HMF metafile);
