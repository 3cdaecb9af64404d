/*
 * Ties the font list of a document to the cache of its decoded resources: closing the document
 * removes both, and changed contents make the cached resources stale.
 */
#include "content/resources/doc_fonts.h"

#include "content/resources/resource_cache.h"
#include "fonts/pdfont.h"

PDDocFonts* PDDocFontUsageNew(PDDoc* doc, LumDoc* lumDoc) { return PDDocNewFontList(doc, lumDoc); }

void PDDocFontUsageDestroy(PDDocFonts* fonts) {
    if (!fonts) return;
    // Fetched first, because `fonts` cannot be used after the disposal.
    LumDoc* doc = PDDocFontsGetLumDoc(fonts);
    PDDocDisposeFontList(fonts); // first, because Type 3 glyphs use decoded resources
    PDRsrcCacheRemoveDoc(doc);
}

void PDDocContentsDidChange(PDDocFonts* fonts) { PDRsrcCacheMarkStale(PDDocFontsGetLumDoc(fonts)); }
