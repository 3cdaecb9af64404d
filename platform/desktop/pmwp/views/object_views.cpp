// The functions of objects that need windows.
#include "platform/control/files/drives.h"
#include "platform/control/last_error.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/quoted.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/classes/printers.h"
#include "platform/desktop/pmwp/classes/programs.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/controls/dialogs/lockup.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"

#include <algorithm>
#include <filesystem>

using namespace platform;
using namespace platform::desktop;

namespace {

// Carries out what the user asks of objects: opening, dropping, deleting, creating, and showing
// and obeying their popup menus. The ForUser functions first wait for the files involved, then
// act, and report failures in message boxes. wpDisplayMenu asks wpFilterPopupMenu which commands
// to keep, and wpMenuItemSelected carries out the chosen one. Folder and desktop handle their own
// commands and pass the rest to their base class. The open windows of an object are kept in
// views_, which wpViewObject searches before it opens another.
constexpr uint16_t kFirstMenuLine = 900, kLastMenuLine = 909; // the separators in menu.txt

uint16_t IdAt(HWND menu, MRESULT position) {
    return uint16_t(WinSendMsg(menu, MM_ITEMIDFROMPOSITION, position, 0));
}

// Removes the items that the object does not offer, and separators that are not between two items.
void FilterMenu(WPObject* object, HWND menu, bool isInOwnView) {
    const auto isLine = [](uint16_t id) { return id >= kFirstMenuLine && id <= kLastMenuLine; };
    const auto remove = [&](uint16_t id) { WinSendMsg(menu, MM_DELETEITEM, Words(id, false), 0); };
    // True if the nearest entry kept so far is an item and not a separator. The loop runs from the
    // bottom up, so deletions do not shift the positions still to come. For A, line, B, line, C
    // with B not offered, C and the lower line stay, B and the upper line go, and A stays.
    bool hasItemBelow = false;
    for (MRESULT position = WinSendMsg(menu, MM_QUERYITEMCOUNT, 0, 0); position-- > 0;) {
        const uint16_t id = IdAt(menu, position);
        // The menu in the object's own window does not offer to delete the object, because the user would
        // expect this command to delete the selection.
        const bool isOffered = object->wpFilterPopupMenu(id) && !(isInOwnView && id == WPMENUID_DELETE);
        if (isLine(id) ? hasItemBelow : isOffered)
            hasItemBelow = !isLine(id);
        else
            remove(id);
    }
    // A separator needs just an item below it to survive the loop, so one may be left at the top.
    if (const uint16_t first = IdAt(menu, 0); isLine(first)) remove(first);
}

// Returns the working folder of the program that opens `object`, but only if this folder is missing.
// Otherwise returns an empty string.
std::string MissingWorkingFolder(WPObject* object) {
    Startable* program = ProgramFor(object->Target());
    const std::string folder = program ? program->wpQueryProgDetails().startupDirectory : "";
    std::error_code error;
    // The overload with an error code reports a failure as false and does not throw. If the
    // program has no folder set, both results are empty, so nothing counts as missing.
    return std::filesystem::is_directory(HostPath(folder).value_or(""), error) ? "" : folder;
}

void CreateForUser(const char* className, WPFolder* folder, HWND owner) {
    const AwaitedFiles files(folder, PathsToChange(folder));
    if (!files) return;
    M_WPObject* objectClass = somFindClass(className);
    // FreePath works with whole paths, so the name is cut out of its result to serve as the title.
    const std::string title = SplitPath(FreePath(folder, objectClass->wpclsQueryTitle())).second;
    if (!objectClass->wpclsNew(title, SetupString("OPEN=SETTINGS"), folder))
        Complain(owner, kTextCannotCreate, folder);
    else if (!TheWorkplace().CommitLosesNothing())
        Tell(owner, Text(kTextNotSaved));
}

// Objects that are not files or folders have an empty identity, and DeleteForUser skips the
// comparison for them.
std::vector<int64_t> IdentityOf(WPObject* object) {
    const auto* file = dynamic_cast<WPFileSystem*>(object);
    return file ? IdentityOfFile(file->wpQueryRealName()) : std::vector<int64_t>();
}

// Whether a file or folder is a symbolic link of the host. Deleting it leaves the original.
bool IsSymbolicLink(WPObject* object) {
    const auto* file = dynamic_cast<WPFileSystem*>(object);
    std::error_code error;
    // is_symlink looks at the link itself and does not follow it.
    return file && std::filesystem::is_symlink(HostPath(file->wpQueryRealName()).value_or(""), error);
}

bool IsLink(WPObject* object) { return object->somIsA("WPShadow") || IsSymbolicLink(object); }

// Asks the user before a deletion. The question mentions shadows elsewhere that are deleted, too, because the
// user may believe that such a shadow is the file itself.
bool ConfirmDeletion(HWND owner, const std::string& question, const std::vector<WPObject*>& objects) {
    const bool haveShadows = std::ranges::any_of(
        objects, [](WPObject* object) { return TheWorkplace().HasShadowsElsewhere(object); });
    return Confirm(owner, haveShadows ? Text(kTextShadowsGoToo) + "\n\n" + question : question);
}

} // namespace

std::string platform::desktop::OneLine(std::string title) {
    // Where char is signed, letters above 127 are negative and would be replaced, too, without the
    // cast.
    std::ranges::replace_if(
        title, [](char c) { return uint8_t(c) < ' '; }, ' ');
    return title;
}

bool platform::desktop::Confirm(HWND owner, const std::string& question) {
    // No is the default button, so pressing Enter by habit confirms nothing.
    return WinMessageBox(HWND_DESKTOP, owner, question.c_str(), Text(kTextDesktop).c_str(), 0,
                         MB_YESNO | MB_QUERY | MB_DEFBUTTON2) == MBID_YES;
}

// Opens one object and explains a failure. A request for the settings of an object that does not
// offer them is dropped without a message, and so is one for a freed object.
void platform::desktop::OpenForUser(WPObject* object, uint32_t view, HWND owner) {
    if (view == OPEN_SETTINGS && !object->wpFilterPopupMenu(WPMENUID_PROPERTIES)) return;
    if (object->IsFreed()) return;
    const AwaitedFiles files(object, view == OPEN_SETTINGS ? PathsToChange(object) : PathsToOpen(object),
                             kTextOpening);
    if (!files) return;
    // A file on a remote drive is shown as a folder until the drive has answered. The drive has answered now,
    // so use the object of the file itself.
    if (auto* file = dynamic_cast<WPFileSystem*>(object); file && IsOnRemoteDrive(file->wpQueryRealName()))
        if (WPObject* present = TheWorkplace().ByPath(file->wpQueryRealName())) object = present;
    // Tested again, because time has passed during the wait and `object` may now be a different
    // one.
    if (object->IsFreed()) return;
    if (object->wpViewObject(view)) return;
    // From here on the view has failed to open. The causes are tried from the most specific to the
    // general text: a missing working folder, no program for the file, a drive that is not ready.
    if (const std::string folder = MissingWorkingFolder(object); !folder.empty() && view != OPEN_SETTINGS)
        return Tell(owner, Text(kTextNoWorkingFolder, platform::OneLine(folder)));
    auto* file = dynamic_cast<WPDataFile*>(object->Target());
    // Files that can be started themselves and WPUrl objects need no associated program, so its
    // absence does not explain their failure.
    const bool lacksProgram = file && !dynamic_cast<Startable*>(file) && !file->somIsA("WPUrl") &&
                              !file->wpQueryAssociatedProgram();
    const bool isDrive = object->Target() && object->Target()->somIsA("WPDisk");
    Complain(owner, lacksProgram ? kTextNoProgram : isDrive ? kTextNotReady : kTextCannotOpen, object);
}

// The function for one object reports its own failures, so the lambda returns true to keep
// DoForUser from reporting them a second time.
void platform::desktop::OpenForUser(const std::vector<WPObject*>& objects, uint32_t view, HWND owner) {
    DoForUser(objects, owner, {kTextOpening, kTextCannotOpen, kTextConfirmOpenMany},
              [&](WPObject* object) { return OpenForUser(object, view, owner), true; });
}

void platform::desktop::DropForUser(const std::vector<WPObject*>& objects, WPObject* target,
                                    uint16_t operation, HWND owner) {
    // For an object that stands for another, such as a shadow, the target decides the texts and is
    // offered to the dropped object. wpDrop still goes to the object that the user dropped on.
    WPObject* taker = target->Target() ? target->Target() : target;
    const TaskTexts texts = taker->somIsA("WPPrinter") ? kPrinting
                            : dynamic_cast<Startable*>(taker)
                                ? TaskTexts{kTextOpening, kTextCannotDrop, kTextConfirmOpenMany}
                                : TaskTexts{{}, kTextCannotDrop};
    const AwaitedFiles files(target, PathsToOpen(target));
    if (!files) return;
    DoForUser(objects, owner, texts, [&](WPObject* object) {
        // The dropped object is asked first. The target's wpDrop runs only if that returns false.
        return object->wpDroppedOnObject(taker) || target->wpDrop(object, operation);
    });
}

// Checks all objects before the first one is deleted, so a refusal leaves the whole selection
// untouched. An object is also refused if it contains one that may not be deleted, and the message
// then names the inner object.
void platform::desktop::DeleteForUser(const std::vector<WPObject*>& objects, HWND owner) {
    const auto mayGo = [](WPObject* object) { return object->wpFilterPopupMenu(WPMENUID_DELETE); };
    for (WPObject* object : objects) {
        const AwaitedFiles files(object, PathsToChange(object));
        if (!files) return;
        if (!mayGo(object)) return Complain(owner, kTextCannotDelete, object);
        if (WPObject* inner = TheWorkplace().FindProtectedIn(object, mayGo))
            return Complain(owner, kTextProtectedInside, inner);
    }
    if (objects.empty()) return;
    // The identities are noted before the question, in the order of `objects`, so that the same
    // index can be compared afterwards.
    std::vector<std::vector<int64_t>> asked;
    std::ranges::transform(objects, std::back_inserter(asked), IdentityOf);
    // The text about links appears only if all objects are links. A mixed selection gets the
    // general text, because originals would go as well.
    const TextId ofMany =
        std::ranges::all_of(objects, IsLink) ? kTextConfirmDeleteLinks : kTextConfirmDeleteMany;
    if (objects.size() == 1 ? !objects[0]->wpConfirmDelete(owner)
                            : !ConfirmDeletion(owner, Text(ofMany, std::to_string(objects.size())), objects))
        return;
    // Ask the user again if another program has replaced one of the files or folders while the question was
    // open.
    for (size_t i = 0; i < objects.size(); i++)
        if (const auto now = IdentityOf(objects[i]); !now.empty() && now != asked[i])
            return DeleteForUser(objects, owner);
    DoForUser(objects, owner, {kTextDeleting, kTextCannotDelete}, [](WPObject* object) {
        // The message has been shown here, so true keeps DoForUser from adding its own.
        if (IsNeededByTask(object)) return Complain(0, kTextStillNeeded, object), true;
        return object->wpFree();
    });
}

bool WPObject::wpConfirmDelete(HWND owner) {
    // The order of the tests matters. A symbolic link may also be a folder, and a folder is also a
    // WPFileSystem, so the narrower case must come first.
    const TextId question = IsSymbolicLink(this)     ? kTextConfirmDeleteLink
                            : somIsA("WPFolder")     ? kTextConfirmDeleteFolder
                            : somIsA("WPFileSystem") ? kTextConfirmDeleteFile
                            : somIsA("WPShadow")     ? kTextConfirmDeleteShadow
                                                     : kTextConfirmDelete;
    return ConfirmDeletion(owner, Text(question, platform::OneLine(wpQueryTitle())), {this});
}

uint32_t WPObject::wpQueryDefaultView() {
    // A stored 0 or no entry means that the object has no choice of its own, and the class
    // decides.
    const uint32_t own = GetNumber(record_, kDefaultView);
    return own ? own : class_->wpclsQueryDefaultView();
}

// Opens the settings and returns 0 for other views. Classes with windows of their own, such as
// WPPrinter, handle their view first and pass the rest on to here.
HWND WPObject::wpOpen(uint32_t view) {
    return view == OPEN_SETTINGS && ShellHasWindows() && !freed_ ? OpenSettings(this) : 0;
}

bool WPObject::wpDisplayHelp(const HELPINFO& help) {
    // Without a library in the help information, the guide beside the program's module is opened.
    const std::string guide = SplitPath(ModulePath(ProgramModule())).first + kGuideFile;
    WPObject* document = TheWorkplace().ByPath(help.library.empty() ? guide : help.library);
    return dynamic_cast<WPDataFile*>(document) && document->wpViewObject(OPEN_DEFAULT);
}

bool WPObject::wpClose() {
    // views_ is emptied first, because a window that is being destroyed calls
    // wpDeleteFromObjUseList. Erasing from the list that this loop walks through would invalidate
    // its iterators.
    for (const VIEWITEM& item : std::exchange(views_, {})) WinDestroyWindow(item.handle);
    return true;
}

bool WPObject::wpSwitchTo(uint32_t view) {
    const auto found = std::ranges::find(views_, view, &VIEWITEM::view);
    if (found == views_.end()) return false;
    const HWND frame = found->handle;
    SWP place = {};
    WinQueryWindowPos(frame, &place);
    const uint32_t restore = place.fl & SWP_MINIMIZE ? SWP_RESTORE : 0u;
    // The zeros are ignored, since neither SWP_MOVE nor SWP_SIZE is given. A minimized window is
    // also restored.
    return WinSetWindowPos(frame, HWND_TOP, 0, 0, 0, 0, SWP_ZORDER | SWP_SHOW | SWP_ACTIVATE | restore);
}

// Brings an open window of this view to the front, or opens one if there is none. An object set to
// concurrent views gets a new window each time, except for its settings.
HWND WPObject::wpViewObject(uint32_t view) {
    if (view == OPEN_DEFAULT) view = wpQueryDefaultView();
    const bool wantsAnother = view != OPEN_SETTINGS && GetNumber(record_, kConcurrentViews) == 1;
    if (wantsAnother || !wpSwitchTo(view)) return wpOpen(view);
    // Searched again, because activating the window may have run code that changed views_. If the
    // entry has gone, HWND_DESKTOP still tells the caller that the call succeeded, since it is not
    // 0.
    const auto found = std::ranges::find(views_, view, &VIEWITEM::view);
    return found == views_.end() ? HWND_DESKTOP : found->handle;
}

void WPObject::wpAddToObjUseList(VIEWITEM item) { views_.push_back(item), Changed(); }
void WPObject::wpDeleteFromObjUseList(VIEWITEM item) { std::erase(views_, item), Changed(); }

void WPObject::wpRegisterView(HWND frame, const std::string& title) {
    WinSetWindowText(frame, title.c_str());
    EnterInWindowList(frame);
}

HWND WPObject::wpDisplayMenu(HWND owner, POINTL at) {
    const HWND menu = WinLoadMenu(owner, ShellModule(), kMenuObject);
    const HWND frame = WinQueryWindow(owner, QW_FRAME);
    // The filter runs before wpModifyPopupMenu, so what a class inserts there is not tested by
    // wpFilterPopupMenu. The count tells whether the menu was opened in one of the object's own
    // windows.
    FilterMenu(this, menu, std::ranges::count(views_, frame, &VIEWITEM::handle) > 0);
    wpModifyPopupMenu(menu, MIT_END);
    WinPopupMenu(owner, owner, menu, at.x, at.y, 0, PU_KEYBOARD | PU_MOUSEBUTTON1 | PU_MOUSEBUTTON2);
    return menu;
}

// Commands unknown here get false, and FilterMenu then removes them. A class that adds a command
// must therefore return true for it in its own override.
bool WPObject::wpFilterPopupMenu(uint16_t command) {
    const uint32_t style = wpQueryStyle();
    switch (command) {
    case WPMENUID_OPEN: return true;
    case WPMENUID_PROPERTIES: return !(style & OBJSTYLE_NOSETTINGS);
    case WPMENUID_CREATESHADOW: return !(style & OBJSTYLE_NOLINK);
    case WPMENUID_DUPLICATE: return !(style & OBJSTYLE_NOCOPY);
    case WPMENUID_DELETE: return !(style & OBJSTYLE_NODELETE);
    case WPMENUID_PRINT: return !(style & OBJSTYLE_NOPRINT) && wpIsPrintable();
    case WPMENUID_HELP: return wpQueryDefaultHelp().panel;
    default: return false;
    }
}

// Moves the items of a menu resource into `menu`. It takes the first item until the source is
// empty, so each one must leave the source before the next turn.
bool WPObject::wpInsertPopupMenuItems(HWND menu, int position, Module* module, int id) {
    const HWND source = WinLoadMenu(HWND_OBJECT, module, id);
    if (!source) return false;
    while (WinSendMsg(source, MM_QUERYITEMCOUNT, 0, 0) > 0) {
        const uint16_t command = IdAt(source, 0);
        MENUITEM item = {};
        char text[256] = "";
        if (!WinSendMsg(source, MM_QUERYITEM, Words(command, false), WordOf(&item))) break;
        WinSendMsg(source, MM_QUERYITEMTEXT, Words(command, sizeof text), WordOf(text));
        // MM_REMOVEITEM leaves a submenu alive, whereas MM_DELETEITEM would destroy it before it
        // reaches the new menu.
        WinSendMsg(source, MM_REMOVEITEM, Words(command, false), 0);
        // A numbered position advances to keep the order: two items inserted at 3 go to 3 and 4.
        // MIT_END stays as it is, and each item is appended.
        item.iPosition = int16_t(position == MIT_END ? position : position++);
        WinSendMsg(menu, MM_INSERTITEM, WordOf(&item), WordOf(text));
    }
    WinDestroyWindow(source);
    return true;
}

// Returns whether the command is known here, not whether it succeeded. Failures have been reported
// to the user by then.
bool WPObject::wpMenuItemSelected(HWND frame, uint16_t command) {
    // A shadow is created on the desktop, a duplicate in the object's own folder. If there is no
    // such folder, the lambda below returns false, and the user gets the same message as for a
    // failed copy.
    WPFolder* folder = command == WPMENUID_CREATESHADOW ? FolderNamed(kDesktopId) : wpQueryFolder();
    switch (command) {
    case WPMENUID_OPEN: return OpenForUser(this, OPEN_DEFAULT, frame), true;
    case WPMENUID_PROPERTIES: return OpenForUser(this, OPEN_SETTINGS, frame), true;
    case WPMENUID_DELETE: return DeleteForUser({this}, frame), true;
    case WPMENUID_FIND:
        return ShowFindDialog(somIsA("WPFolder") ? AsFolder(this) : FolderNamed(kDesktopId)), true;
    case WPMENUID_HELP:
        if (!wpMenuItemHelpSelected(command)) Complain(frame, kTextNoHelp, this);
        return true;
    case WPMENUID_PRINT:
        if (!wpPrintObject(DefaultPrintQueue())) Complain(frame, kTextCannotPrint, this);
        return true;
    case WPMENUID_CREATESHADOW:
    case WPMENUID_DUPLICATE: {
        DoForUser({this}, frame, {{}, kTextCannotDrop}, [&](WPObject*) {
            return folder &&
                   (command == WPMENUID_DUPLICATE ? wpCopyObject(folder) : wpCreateShadowObject(folder));
        });
        return true;
    }
    default: return false;
    }
}

bool WPFolder::wpFilterPopupMenu(uint16_t command) {
    // A real name of two characters, such as C:, is the top of a drive, which can be neither
    // deleted nor duplicated.
    const bool isTop = wpQueryRealName().size() == 2;
    if (isTop && (command == WPMENUID_DELETE || command == WPMENUID_DUPLICATE)) return false;
    return command == WPMENUID_NEWFOLDER || command == WPMENUID_NEWPROGRAM || command == WPMENUID_FIND ||
           WPFileSystem::wpFilterPopupMenu(command);
}

bool WPFolder::wpMenuItemSelected(HWND frame, uint16_t command) {
    if (command != WPMENUID_NEWFOLDER && command != WPMENUID_NEWPROGRAM)
        return WPFileSystem::wpMenuItemSelected(frame, command);
    CreateForUser(command == WPMENUID_NEWFOLDER ? "WPFolder" : "WPProgram", this, frame);
    return true;
}

bool WPDesktop::wpFilterPopupMenu(uint16_t command) {
    switch (command) {
    case WPMENUID_OPEN:
    case WPMENUID_CREATESHADOW: return false;
    case WPMENUID_HELP:
    case WPMENUID_ARRANGE:
    case WPMENUID_WINDOWLIST:
    case WPMENUID_SHUTDOWN: return true;
    case WPMENUID_LOCKUP:
    // Exactly one of the two commands is offered. If a password is needed, the comparison is true
    // for WPMENUID_LOCKUP and false for WPMENUID_BLANK, and the other way round without one. Both
    // lead to WinLockupSystem.
    case WPMENUID_BLANK: return LockupNeedsPassword() == (command == WPMENUID_LOCKUP);
    default: return WPFolder::wpFilterPopupMenu(command);
    }
}

bool WPDesktop::wpMenuItemSelected(HWND frame, uint16_t command) {
    switch (command) {
    case WPMENUID_ARRANGE: return ForgetIconPositions(), true;
    case WPMENUID_WINDOWLIST: return ShowWindowList(), true;
    case WPMENUID_LOCKUP:
    case WPMENUID_BLANK: return WinLockupSystem();
    case WPMENUID_SHUTDOWN: return ShutDown(frame), true;
    default: return WPFolder::wpMenuItemSelected(frame, command);
    }
}
