// Frees memory of open documents when the process runs short of it: thumbnails, compiled contents of pages,
// and cached glyphs of Type 3 fonts.
// Internal to docmodel.
#pragma once

void PDStartPurging();
void PDStopPurging();
