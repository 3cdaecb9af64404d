// The dialogs that show information about a document: general information, fonts and security.
#include "docmodel/security/security.h"
#include "platform/windows/controls/lists/container.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "shell/dialogs/dialog.h"
#include "shell/dialogs/runners.h"
#include "shell/language.h"
#include "shell/utilities.h"
#include "support/atom.h"
#include "support/error.h"
#include "support/files/host_files.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/info/doc_info.h"
#include "viewer/doc/security.h"

#include <array>

namespace shell {

namespace {

std::string YesOrNo(bool yes) { return Text(yes ? kTextYes : kTextNo); }

// Returns the path of a document's file, shortened to about `longest` characters, or only the name if the
// file is not in the default file system.
std::string PlaceOf(UIDoc* doc, int32_t longest) {
    std::string place;
    RTFile* file = PDDocGetFile(UIDocGetPDDoc(doc));
    // The cast below is valid only for paths of the default file system, so files of other systems
    // get just their name.
    if (file && RTFileGetFileSys(file) == RTGetDefaultFileSys()) {
        // The path must be released by the file system that made it, so the pointer carries that
        // file system along.
        const RTPathPtr path(RTFileAcquirePathName(file), {RTGetDefaultFileSys()});
        // In the default file system, an RTPathName is a pointer to the text of the path.
        if (path) place = RTShownPath(reinterpret_cast<const char*>(path.get()));
    }
    // Also reached if the document has no file, or if its path could not be had.
    if (place.empty()) {
        char name[300] = "";
        UIDocGetFileName(doc, name, sizeof name);
        place = name;
    }
    // The first character decides the separator: a path such as /docs/a.pdf is split at slashes,
    // and C:\docs\a.pdf at backslashes.
    return UILShortenPath(place.data(), longest, place.starts_with('/') ? '/' : '\\');
}

// Shows a record that was filled in before the dialog opened. It keeps a reference to the record,
// not a copy, so the record must exist until the dialog is closed.
class DocInfoDialog : public ShellDialog {
public:
    DocInfoDialog(UIDoc* doc, const UIDocInfoRecord* info)
        : ShellDialog(kTemplate), doc_(doc), info_(*info) {}

    void Init() override {
        DialogPlace(this);
        Item(kPath).ShowReadOnly(PlaceOf(doc_, kLongestPath));
        for (const auto& field : kTexts) Item(field.id).ShowReadOnly(info_.*field.text);
        Item(kSize).SetNumber(info_.fileSize);
        Item(kOptimized).SetText(YesOrNo(info_.optimized));
        Item(DID_OK).Focus();
    }

private:
    static constexpr int kTemplate = 215, kLongestPath = 45;
    enum : uint32_t { kPath = 101, kSize = 119, kOptimized = 120 };
    // Pairs the number of a control with the member of the record that it shows, so that Init can
    // fill the text fields in one loop. A new text field needs only a row here and a control in
    // the template.
    static constexpr struct {
        uint32_t id;
        const char* UIDocInfoRecord::*text;
    } kTexts[] = {
        {245, &UIDocInfoRecord::title},        {246, &UIDocInfoRecord::subject},
        {116, &UIDocInfoRecord::author},       {250, &UIDocInfoRecord::keywords},
        {114, &UIDocInfoRecord::creator},      {115, &UIDocInfoRecord::producer},
        {117, &UIDocInfoRecord::creationDate}, {118, &UIDocInfoRecord::modDate},
    };

    UIDoc* const doc_;
    const UIDocInfoRecord& info_;
};

// Lists the fonts that are known when the dialog opens, and the rest on request, because finding
// them all can take a while. Both cases go through Fill, which builds the whole list anew from the
// caller's record.
class FontInfoDialog : public ShellDialog {
public:
    FontInfoDialog(UIDoc* doc, UIDocFontInfoList* fonts)
        : ShellDialog(kTemplate), doc_(doc), fonts_(*fonts) {}

    void Init() override {
        DialogPlace(this);
        Item(kList).Send(CM_SETTITLE, WordOf((Text(kTextFontsIn) + PlaceOf(doc_, kLongestPath)).c_str()));
        // `columns` holds bare pointers into these strings, so they must stay alive until
        // CM_SETCOLUMNS has been sent.
        std::array<std::string, kColumns> titles;
        CONTAINERCOLUMN columns[kColumns];
        for (size_t i = 0; i < kColumns; i++) {
            titles[i] = Text(kColumnTitles[i]);
            columns[i] = {titles[i].c_str(), DT_CENTER};
        }
        Item(kList).Send(CM_SETCOLUMNS, WordOf(columns), kColumns);
        Fill();
    }

    void Command(uint32_t id) override {
        if (id != kListAll) return;
        Item(kListAll).Enable(false);
        // Restores the pointer at the end of the scope, after Fill, so the wait pointer stays
        // while the rows are added.
        const AtExit restorePointer([pointer = WinQueryPointer()] { WinSetPointer(pointer); });
        WinSetPointer(WinQuerySysPointer(SPTR_WAIT));
        // The record may have grown during this call, so Fill reads its capacity and entries
        // again. Keep no copy of them across the call.
        fonts_.enumAllFonts(&fonts_);
        Fill();
    }

    // The result 0 is not DID_OK, so DialogRunModal reports kDialogCanceled.
    void ListEnter(int, uint32_t) override { Dismiss(0); }

private:
    static constexpr int kTemplate = 216, kLongestPath = 60;
    static constexpr size_t kColumns = 5;
    // The order must match the order of the columns in the entries of the font list, since
    // AppendFont assigns them by position alone.
    static constexpr TextId kColumnTitles[kColumns] = {kTextColumnFont, kTextColumnType, kTextColumnEncoding,
                                                       kTextColumnShownWith, kTextColumnType};
    enum : uint32_t { kList = 118, kListAll = 305 };

    void Fill() {
        const DialogItem list = Item(kList);
        // Holds back painting while the rows are replaced. Updates must be enabled again below, or
        // the list would not show its new contents.
        WinEnableWindowUpdate(list.Window(), false);
        list.Send(CM_REMOVERECORD, LIT_END);
        // An empty entry ends the list early, but a full list has none, so the capacity must be
        // tested before the entry is read.
        for (int32_t i = 0; i < fonts_.capacity && fonts_.entries[i]; i++)
            AppendFont(list, fonts_.entries[i]);
        WinEnableWindowUpdate(list.Window(), true);
        Item(kListAll).Enable(!fonts_.allFontsEnumerated);
        list.Focus();
    }

    // Appends a row to the list of fonts. Tabs separate the columns of `line`.
    static void AppendFont(const DialogItem& list, std::string line) {
        const char* cells[kColumns];
        size_t start = 0;
        for (size_t column = 0; column < kColumns; column++) {
            cells[column] = line.c_str() + start;
            const size_t tab = column + 1 < kColumns ? line.find('\t', start) : line.npos;
            if (tab != line.npos) line[tab] = 0;
            start = tab == line.npos ? line.size() : tab + 1;
        }
        list.Send(CM_INSERTRECORD, LIT_END, WordOf(cells));
    }

    UIDoc* const doc_;
    UIDocFontInfoList& fonts_;
};

class SecurityInfoDialog : public ShellDialog {
public:
    explicit SecurityInfoDialog(PDDoc* doc) : ShellDialog(kTemplate), doc_(doc) {}

    void Init() override {
        DialogPlace(this);
        // These values stand if the document has no security handler: everything is allowed, and
        // neither password bit is set.
        int32_t info = kMayPrint | kMayChange | kMayCopy | kMayAnnotate;
        const RTAtom handler = PDDocGetNewCryptHandler(doc_);
        if (handler != kNoAtom) PDDocGetNewSecurityInfo(doc_, &info);
        Item(kHandler).SetLabel(handler == kNoAtom ? Text(kTextNoHandler) : RTAtomGetString(handler));
        Item(kUserPassword).SetText(YesOrNo(info & kHasUserPassword));
        Item(kOwnerPassword).SetText(YesOrNo(info & kHasOwnerPassword));
        for (const auto& [id, permission] : kPermissions)
            Item(id).SetText(
                viewer::Text(info & permission ? viewer::kTextAllowed : viewer::kTextNotAllowed));
    }

private:
    static constexpr int kTemplate = 267;
    enum : uint32_t { kHandler = 297, kUserPassword = 298, kOwnerPassword = 299 };
    static constexpr std::pair<uint32_t, int32_t> kPermissions[] = {
        {128, kMayPrint}, {291, kMayChange}, {292, kMayCopy}, {293, kMayAnnotate}};

    PDDoc* const doc_;
};

} // namespace

UIDialogResult RunDocInfoDialog(UIDoc* doc, UIDocInfoRecord* info) {
    DocInfoDialog dialog(doc, info);
    return DialogRunModal(&dialog);
}

// The dialog works on the caller's list itself, so after it closes the list may hold more fonts
// than before.
UIDialogResult RunFontInfoDialog(UIDoc* doc, UIDocFontInfoList* fonts) {
    FontInfoDialog dialog(doc, fonts);
    return DialogRunModal(&dialog);
}

} // namespace shell

UIDialogResult WIN_SecurityInfo(UIDoc* doc, uint32_t, const char*) {
    shell::SecurityInfoDialog dialog(UIDocGetPDDoc(doc));
    return DialogRunModal(&dialog);
}
