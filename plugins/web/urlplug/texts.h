// The identifiers of the plug-in's texts in locale/strings.txt.
// Internal to plugins/web/urlplug.
#pragma once

namespace urlplug {

enum TextId {
    kTextCaption = 1,
    kTextLanguage = 2,
    kTextAskForBrowser = 4,
    kTextNotOpened = 5,
    kTextNoURL = 6,
    kTextBadRange = 7,
    kTextBadLocalLink = 11,
    kTextNotActivated = 12,
    kTextBadRelativeLink = 13,
    kTextCannotRun = 14,
    kTextNoBrowser = 15,
    kTextActionName = 16,
    kTextActionInstructions = 17,
    kTextActionDescription = 18,
    kTextActionHelp = 19,
    kTextFirstLinkInfo = 21, // for the first value of LinkInfo; the others follow
    kTextLocateBrowser = 24,
    kTextCanceling = 27,
    kTextLinksAdded = 31,
    kTextOfPages = 32,
    kTextStandardDriver = 33,
    kTextLinksRemoved = 38,
    kTextGenerateTitle = 39,
    kTextGeneratePrompt = 40,
    kTextRemoveTitle = 41,
    kTextRemovePrompt = 42,
    kTextButtonHelp = 50,
    kTextAboutItem = 65,
    kTextPrefsItem = 66,
    kTextBaseItem = 67,
    kTextOpenItem = 68,
    kTextCreateItem = 69,
    kTextRemoveItem = 70,
    kTextLinksMenu = 73,
    kTextActionButton = 77,
    kTextUnknownError = 93,
    kTextFirstStartError = 95,
    kTextVisitMenu = 110,
    // The texts from here on are the items of the menu kTextVisitMenu. Each text consists of a title, "=",
    // and an address, which may be empty. The text "-" adds a separator to the menu.
    kTextHomeOfPerusa = 112,
    kTextHomeOfOthers = 113,
    kTextFirstAddress = 114,
    kTextLastAddress = 119,
};

} // namespace urlplug
