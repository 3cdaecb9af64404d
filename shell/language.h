// The language library LOCALEPM, which contains the texts, dialogs, icons and pointers of the shell.
#pragma once

#include "platform/control/modules/modules.h"

#include <string>

namespace shell {

// The numbers of the shell's texts. Those of the viewer's texts are in viewer/base/texts.h.
enum TextId : int {
    kNoText = 0,
    kTextApplicationTitle = 2,
    kTextLanguage = 27,
    kTextNo = 80,
    kTextKeyOfAboutLine = 82,
    kTextVersion = 84,
    kTextAuthor = 88,
    kTextCompany = 89,
    kTextOf = 92,
    kTextCannotOpen = 94,
    kTextYes = 95,
    kTextCannotStart = 152,

    kTextNotValid = 16384,
    kTextRange = 16385,
    kTextGreekThreshold = 16388,
    kTextDefaultZoom = 16389,
    kTextPageNumber = 16392,
    kTextZoom = 16393,
    kTextSeconds = 16394,
    kTextNoPageLeft = 16400,
    kTextArticleZoom = 16415,
    kTextDocumentPattern = 16657,
    kTextFontsIn = 16700,
    kTextColumnFont = 16701,
    kTextColumnType = 16702,
    kTextColumnEncoding = 16703,
    kTextColumnShownWith = 16704,
    kTextViewerVersion = 16705,
    kTextGraphicsVersion = 16706,
    kTextSystemFontManager = 16707,
    kTextRepairing = 16710,
    kTextTheDocument = 16711,
    kTextBuiltInFontManager = 16712,
    kTextCopyCommand = 16713,
    kTextCopyGhostscriptCommand = 16714,
    kTextDocumentLibraryVersion = 16727,

    kTextIsProtected = 18200,
    kTextNoHandler = 18201,
    kTextChangeHandler = 18202,
    kTextOwnerPassword = 18203,
    kTextNotConfirmed = 18204,
    kTextMismatch = 18205,
    kTextKeepProperties = 18249,
    kTextNoColorDialog = 18250,
    kTextNoQueue = 18252,
    kTextPrinterUnreachable = 18253,
    kTextRefusedPrinter = 18254,
    kTextFirstRefusedName = 18255,
    kTextCannotDraw = 18257,
    kTextSecondRefusedName = 18261,
    kTextFontNotSent = 18262,
    kTextPrintingPage = 18264,
    kTextPrintToFile = 18265,
    kTextCanceling = 18266,
    kTextOwnFile = 18267,
    kTextCutEdges = 18268,
    kTextFileNotWritten = 18269,

    kTextBackwardRange = 20012,
    kTextBadFirstPage = 20013,
    kTextUnequalRanges = 20014,
    kTextBadLastPage = 20015,
    kTextMotto = 20138,
    kTextFind = 21043,
    kTextFindNext = 21044,

    // The names of the files that the items of the Help menu open. Each item has a number of its own here,
    // but there are only two files. kTextKeysFile is the name of the list of shortcuts. All other numbers
    // stand for the name of the user guide.
    kTextHelpFile1 = 61204,
    kTextHelpFile2,
    kTextHelpFile3,
    kTextHelpFile4,
    kTextHelpFile5,
    kTextHelpFile6,
    kTextGuideFile,
    kTextHelpFile8,
    kTextHelpFile9,
    kTextHelpFile10,
    kTextKeysFile,
};

// Loads the language library. Must be called when the shell starts. Shows a message and returns false if the
// library is missing.
bool LoadLanguage();
platform::Module* LanguageModule();

std::string Text(TextId id); // empty if there is no such text

} // namespace shell
