// The plug-in's own resources, in the user's language. plug_in.h explains how the texts are arranged.
#pragma once

#include "platform/windows/types.h"

#include <string>

inline constexpr int kPlugSupDataResource = 9;

// Gets the code of the language that the user has set for plug-ins. Returns false if none is set.
bool PlugSupGetLanguagePref(std::string* code);

// Returns the number that must be added to the identifier of a text to get the text in the user's language.
// That is the language set for plug-ins, or else the viewer's. Returns 0 if the plug-in has no texts in that
// language.
int PlugSupGetLanguageBase();

// Loads a text in the user's language. If that language lacks the text, returns it in the plug-in's first
// language. Returns an empty string if there is no such text.
std::string PlugSupLoadString(int id);

// Returns the identifier of the template for a dialog in the user's language. Dialogs from 1000 on may have a
// template for each language. The identifiers of these templates are 1000 apart.
int PlugSupDialogId(int id);

HPOINTER PlugSupLoadPointer(int id);
void PlugSupDestroyPointer(HPOINTER pointer);
HBITMAP PlugSupLoadBitmap(int id);
void PlugSupDeleteBitmap(HBITMAP bitmap);

// Returns a copy of a data resource, which the caller must free by PlugSupFree. Returns null if there is no
// such resource, or not enough memory.
void* PlugSupLoadData(int id, int32_t* size);
