// The plug-in's own resources, in the user's language. plug_in.h explains how the texts are arranged.
#pragma once

#include "platform/windows/types.h"

#include <string>

inline constexpr int kPlugSupDataResource = 9;

bool PlugSupGetLanguagePref(std::string* code); // the language that the user has set for plug-ins

// What the language adds to the identifiers of texts: that of the preference, else the viewer's. It
// is 0 for a language that the plug-in doesn't have.
int PlugSupGetLanguageBase();

std::string PlugSupLoadString(int id); // from the first block if the language lacks it; empty if none

// Dialogs from 1000 on may have a template for each language, 1000 identifiers apart.
int PlugSupDialogId(int id);

HPOINTER PlugSupLoadPointer(int id);
void PlugSupDestroyPointer(HPOINTER pointer);
HBITMAP PlugSupLoadBitmap(int id);
void PlugSupDeleteBitmap(HBITMAP bitmap);

// A copy of a data resource, for PlugSupFree. Null when there is none, or no memory.
void* PlugSupLoadData(int id, int32_t* size);
