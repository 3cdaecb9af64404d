/*
 * Loads the plug-in's strings, dialogs, pointers, bitmaps and data from its module. Translations
 * lie at a fixed distance from the first language, so a language is just an offset to add to an
 * identifier. The offset is worked out on first use, and PlugSupDialogId rescales it to the
 * spacing of the dialogs. Strings and dialogs that lack a translation fall back to the plain
 * identifier.
 */
#include "plugins/web/support/resources.h"

#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/string_table.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/pointer.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/preferences.h"
#include "support/memory.h"
#include "viewer/base/app_server.h"

#include <cstring>

namespace {

constexpr int kDialogStride = 1000;

int FindLanguageBase() {
    char viewerLanguage[8] = "";
    UIAppGetLanguage(viewerLanguage);
    std::string language = viewerLanguage;
    // Replaces the viewer's language only if a preference is set.
    PlugSupGetLanguagePref(&language);
    for (int base = 0;; base += kPlugIn.stride) {
        const std::string code = platform::LoadText(gPlugIn.module, kPlugIn.languageString + base);
        // The first empty code ends the search, so the languages must follow each other without a
        // gap.
        if (code.empty()) return 0;
        if (code == language) return base;
    }
}

} // namespace

bool PlugSupGetLanguagePref(std::string* code) {
    constexpr size_t kLetters = 3;
    if (!PlugSupPrefs(kPlugSupGeneral).Read("Language", "s", {code})) return false;
    *code = code->substr(0, kLetters);
    return true;
}

int PlugSupGetLanguageBase() {
    // Computed once, so a later change of the preference has no effect on a running plug-in.
    static const int base = FindLanguageBase();
    return base;
}

std::string PlugSupLoadString(int id) {
    // Texts below `languageString` exist once for all languages.
    const int base = id >= kPlugIn.languageString ? PlugSupGetLanguageBase() : 0;
    const std::string text = platform::LoadText(gPlugIn.module, id + base);
    return text.empty() ? platform::LoadText(gPlugIn.module, id) : text;
}

int PlugSupDialogId(int id) {
    if (id < kDialogStride) return id;
    // For the second language the base equals the stride, so dialog 1005 becomes 2005.
    const int translated = id + PlugSupGetLanguageBase() / kPlugIn.stride * kDialogStride;
    return platform::FindResource(gPlugIn.module, kDialogResource, translated) ? translated : id;
}

HPOINTER PlugSupLoadPointer(int id) { return WinLoadPointer(gPlugIn.module, id); }

void PlugSupDestroyPointer(HPOINTER pointer) {
    if (pointer) WinDestroyPointer(pointer);
}

HBITMAP PlugSupLoadBitmap(int id) {
    const HPS space = GpiCreatePS(0);
    const HBITMAP bitmap = GpiLoadBitmap(space, gPlugIn.module, id);
    GpiDestroyPS(space);
    return bitmap;
}

void PlugSupDeleteBitmap(HBITMAP bitmap) {
    if (bitmap) GpiDeleteBitmap(bitmap);
}

void* PlugSupLoadData(int id, int32_t* size) {
    const platform::Resource resource = platform::FindResource(gPlugIn.module, kPlugSupDataResource, id);
    // On failure `size` is left unset, so callers must test the pointer first.
    void* copy = resource.size ? RTmalloc(int32_t(resource.size)) : nullptr;
    if (!copy) return nullptr;
    *size = int32_t(resource.size);
    return std::memcpy(copy, resource.data, resource.size);
}
