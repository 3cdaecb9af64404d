// Memory that documents release when it runs short: the contents kept for their pages, and the
// glyphs kept for their Type 3 fonts.
// Internal to docmodel.
#pragma once

void PDStartPurging();
void PDStopPurging();
