// The plug-in's own resources, in the user's language. plug_in.h explains how the texts are arranged.
#pragma once

#include "platform/windows/types.h"

#include <string>

inline constexpr int kPlugSupDataResource = 9;

// Gets the code of the language that the user has set for plug-ins. Returns false if none is set.
bool PlugSupGetLanguagePref(std::string* code);

// Returns the number to add to the identifier of a text, to get the text in the user's language. This is the
// language that is set for plug-ins or, if none is set, the viewer's language. Returns 0 if the plug-in has
// no texts in that language.
int PlugSupGetLanguageBase();

// Loads a text in the user's language, or else in the plug-in's first language. Returns an empty string if
// there is no such text.
std::string PlugSupLoadString(int id);

// Returns the identifier of a dialog in the user's language. Dialogs from 1000 on may have one template for
// each language, with identifiers 1000 apart.
int PlugSupDialogId(int id);

HPOINTER PlugSupLoadPointer(int id);
void PlugSupDestroyPointer(HPOINTER pointer);
HBITMAP PlugSupLoadBitmap(int id);
void PlugSupDeleteBitmap(HBITMAP bitmap);

// Returns a copy of a data resource, to be freed by PlugSupFree. Returns null if there is no such resource,
// or not enough memory.
void* PlugSupLoadData(int id, int32_t* size);
