// The viewer's own toolbar buttons. Tools put theirs in front of "endToolsGroup".
#include "support/atom.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/commands/commands.h"
#include "viewer/commands/toolbar_records.h"

using namespace viewer;

namespace {

// Turns a constant table into the viewer's own toolbar buttons. UIToolBarLoadBuiltInButtons walks
// kButtons in order and hands each entry to AddBuiltInButton, which creates the button, copies the
// location and command into it and adds it to the toolbar. Separators travel the same path and are
// told apart only by their missing execute procedure.
constexpr int16_t kBoth = kToolButtonEverywhere, kExternal = kToolButtonExternal;

constexpr BuiltInButton Button(const char* name, int16_t location, TextId help, int32_t icon,
                               UIExecuteProc execute, UIComputeEnabledProc enabled,
                               UIComputeMarkedProc marked = nullptr) {
    // The braces fill BuiltInButton by position, so the order here must match its members. Each
    // procedure sits in its own inner braces as the first member of its part of the command.
    return {name, location, help, icon, {{execute}, {enabled}, {marked}}};
}
// Gives only a name and a location. The execute procedure stays null, and AddBuiltInButton
// recognizes a separator by that.
constexpr BuiltInButton Separator(const char* name, int16_t location) { return {name, location}; }

// Buttons are added in the order of this table. The names belong to the buttons and can differ
// from those of the commands: "PreviousPage" here runs the same procedure as the command
// "PrevPage".
constexpr BuiltInButton kButtons[] = {
    Button("Print", kExternal, kHelpPrint, 52, ExternalPrintExeProc, ExternalPrintEnabledProc),
    Separator("endFileGroup", kExternal),
    Button("UseNone", kBoth, kHelpPageOnly, 10, PageOnlyExecuteProc, PageOnlyEnabledProc, PageOnlyMarkedProc),
    Button("UseBookmarks", kBoth, kHelpShowBookmarks, 11, ShowBookmarksExecuteProc, ShowBookmarksEnabledProc,
           ShowBookmarksMarkedProc),
    Button("UseThumbs", kBoth, kHelpShowThumbs, 12, ShowThumbsExecuteProc, ShowThumbsEnabledProc,
           ShowThumbsMarkedProc),
    Separator("endPageModeGroup", kBoth),
    Button("Copy", kExternal, kHelpCopy, 59, CopyExecuteProc, CopyEnabledProc),
    Separator("endCopyGroup", kExternal),
    Separator("endToolsGroup", kBoth),
    Button("FirstPage", kBoth, kHelpFirstPage, 13, FirstPageExecuteProc, FirstPageEnabledProc),
    Button("PreviousPage", kBoth, kHelpPrevPage, 14, PrevPageExecuteProc, PrevPageEnabledProc),
    Button("NextPage", kBoth, kHelpNextPage, 15, NextPageExecuteProc, NextPageEnabledProc),
    Button("LastPage", kBoth, kHelpLastPage, 16, LastPageExecuteProc, LastPageEnabledProc),
    Separator("endPageNavGroup", kBoth),
    Button("GoBack", kBoth, kHelpGoBack, 8, GoBackExecuteProc, GoBackEnabledProc),
    Button("GoForward", kBoth, kHelpGoForward, 9, GoForwardExecuteProc, GoForwardEnabledProc),
    Separator("endPageStackGroup", kBoth),
    Button("Zoom100", kBoth, kHelpActualSize, 17, ActualSizeExecuteProc, ActualSizeEnabledProc,
           ActualSizeMarkedProc),
    Button("FitPage", kBoth, kHelpFitPage, 18, FitPageToggleExecuteType, FitPageEnabledProc,
           FitPageMarkedProc),
    Button("FitVisible", kBoth, kHelpFitVisible, 19, FitWidthOrVisibleExecuteProc,
           FitWidthOrVisibleEnabledProc, FitWidthOrVisibleMarkedProc),
    Separator("endZoomGroup", kBoth),
    Button("FindDialog", kBoth, kHelpFind, 20, FindExecuteProc, FindEnabledProc),
    Button("FindAgainDialog", kExternal, kHelpFindAgain, 58, FindAgainExecuteProc, FindAgainEnabledProc),
    Separator("endDialogGroup", kBoth),
};

} // namespace

void viewer::AddBuiltInButton(UIToolBar* toolbar, const BuiltInButton& description, UIToolButton* before) {
    // An entry without an execute procedure is a separator, so a real button must have one. A
    // separator gets icon 0 and no help text.
    const bool isSeparator = !description.command.execute.procedure;
    const UIIcon icon = isSeparator ? 0 : UISysGetStandardIcon(description.icon);
    UIToolButton* button = UIToolButtonNew(RTAtomFromString(description.name), icon, false, isSeparator);
    button->isBuiltIn = true;
    button->location = description.location;
    button->command = description.command;
    if (!isSeparator) button->helpText = Text(description.help);
    // With a null `before` the flag is false and no neighbor is named, which is how the built-in
    // table is loaded.
    UIToolBarAddButton(toolbar, button, before != nullptr, before);
}

void UIToolBarLoadBuiltInButtons(UIToolBar* toolbar) {
    for (const BuiltInButton& description : kButtons) AddBuiltInButton(toolbar, description, nullptr);
}
