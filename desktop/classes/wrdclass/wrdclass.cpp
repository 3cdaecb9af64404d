// WRDCLASS: the desktop's class for the documents of the word processor Textora. It opens and prints them
// with that program, marks the open ones, and shows their information on settings pages.
#include "desktop/classes/wrdclass/pages.h"
#include "desktop/classes/wrdclass/resources.h"
#include "desktop/classes/wrdclass/templates.h"
#include "desktop/classes/wrdclass/word_processor.h"
#include "platform/desktop/pmwp/classes/files.h"
#include "platform/desktop/pmwp/classes/som.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/controls/string_table.h"
#include "platform/windows/queue.h"

namespace wrdclass {

platform::Module* Library() { return somLocateClassModule(kClassName); }
std::string Text(int id) { return platform::LoadText(Library(), id); }

namespace {

constexpr uint32_t kOwnView = 25857; // the view for a document that is open in the word processor
// The first and the last command number of the menu items for programs that are associated with the file.
constexpr uint16_t kFirstAssociation = 4096, kLastAssociation = 4352;

void Trace(const char* method = __builtin_FUNCTION(), int line = __builtin_LINE()) {
    somTraceMethod("wrdclass", kClassName, "txd_", method, line);
}
void TraceClass(const char* method = __builtin_FUNCTION(), int line = __builtin_LINE()) {
    somTraceMethod("wrdclass", "M_TextoraDocObj", "txdM", method, line);
}

WPObject* ProgramObject() {
    const std::string id = ProgramObjectId();
    return id.empty() ? nullptr : wpclsQueryObjectFromName(id);
}

class TextoraDocObj : public WPDataFile {
public:
    virtual bool AddDocInfoPage(HWND notebook) { return Trace(), Add(notebook, Page::DocInfo); }
    virtual bool AddQsdDocInfoPage(HWND notebook) { return Trace(), Add(notebook, Page::QsdDocInfo); }
    virtual bool AddQsd2DocInfoPage(HWND notebook) { return Trace(), Add(notebook, Page::Qsd2DocInfo); }
    virtual bool AddPreviewDocInfoPage(HWND notebook) { return Trace(), Add(notebook, Page::Preview); }
    virtual bool AddProtectedDocInfoPage(HWND notebook) { return Trace(), Add(notebook, Page::Protected); }
    // Returns the document information that the open settings notebook shows, or null if there is none.
    virtual std::shared_ptr<const DocInfoStruct> QueryLtxDocInfoStruct() { return Trace(), info_.lock(); }

    void wpInitData() override { Trace(), WPDataFile::wpInitData(); }
    uint32_t wpQueryDefaultView() override { return Trace(), WPDataFile::wpQueryDefaultView(); }
    bool wpSetupOnce(const SetupString& setup) override {
        Trace();
        wpSetType(Text(kTextType));
        return WPDataFile::wpSetupOnce(setup);
    }
    bool wpSetup(const SetupString& setup) override;
    HWND wpOpen(uint32_t view) override;
    bool wpDroppedOnObject(WPObject* target) override;
    bool wpModifyPopupMenu(HWND menu, int position) override;
    bool wpMenuItemSelected(HWND frame, uint16_t command) override {
        Trace();
        if (command != kItemOpen) return WPDataFile::wpMenuItemSelected(frame, command);
        // If this document opens in the word processor by default, the standard command Open is used instead,
        // because it also shows a message if the document cannot be opened.
        if (wpQueryDefaultView() == kOwnView) return WPDataFile::wpMenuItemSelected(frame, WPMENUID_OPEN);
        return wpViewObject(kOwnView), true;
    }
    bool wpAddSettingsPages(HWND notebook) override;
    bool wpIsPrintable() override { return true; }
    bool wpPrintObject(const std::string& queue) override { return Trace(), Print(wpQueryRealName(), queue); }

private:
    bool Add(HWND notebook, Page page) {
        const auto info = QueryLtxDocInfoStruct();
        return info && InsertPage(this, notebook, page, info);
    }
    bool GoesToRunningProgram();

    VIEWITEM use_ = {};
    uint32_t openCount_ = 0;
    std::weak_ptr<const DocInfoStruct> info_;
};

// Handles the setup strings by which the word processor reports that it has opened or closed the document.
bool TextoraDocObj::wpSetup(const SetupString& setup) {
    Trace();
    if (const auto window = setup.Value("LTX_OPEN_FILE_HWND")) {
        SetStartPending(false);
        if (++openCount_ == 1)
            wpAddToObjUseList(use_ = {kOwnView, HWND(strtoul(window->c_str(), nullptr, 10))});
    }
    if (setup.Value("LTX_CLOSE_FILE") && openCount_ > 0 && --openCount_ == 0) wpDeleteFromObjUseList(use_);
    return WPDataFile::wpSetup(setup);
}

// Passes the document to the word processor if that is running or has just been started. Returns false
// otherwise.
bool TextoraDocObj::GoesToRunningProgram() {
    if (HandOver(wpQueryRealName())) return true;
    if (!StartIsPending()) return false;
    HandOverLater(wpQueryRealName());
    return true;
}

HWND TextoraDocObj::wpOpen(uint32_t view) {
    Trace();
    if (view != OPEN_DEFAULT && view != kOwnView) {
        if (const HWND window = WPDataFile::wpOpen(view)) return window;
        if (wpSwitchTo(kOwnView)) return HWND_DESKTOP;
    }
    if (WPObject* program = ProgramObject())
        return wpDroppedOnObject(program) || program->wpDrop(this, DO_DEFAULT) ? HWND_DESKTOP : 0;
    if (GoesToRunningProgram()) return HWND_DESKTOP;
    const HWND started = WPDataFile::wpOpen(OPEN_RUNNING);
    SetStartPending(started != 0);
    return started;
}

// Handles a drop of the document on another object. If that is the word processor's program object, starts
// the word processor if necessary, and sends it the document through its queue.
bool TextoraDocObj::wpDroppedOnObject(WPObject* target) {
    Trace();
    if (target != ProgramObject()) return WPDataFile::wpDroppedOnObject(target);
    if (GoesToRunningProgram()) return true;
    if (FindExecutable().empty() || !target->wpOpen(OPEN_RUNNING))
        return WPDataFile::wpDroppedOnObject(target);
    SetStartPending(true);
    HandOverLater(wpQueryRealName());
    return true;
}

bool TextoraDocObj::wpModifyPopupMenu(HWND menu, int position) {
    Trace();
    WinSendMsg(menu, MM_DELETEITEM, Words(WPMENUID_OPEN, false), 0);
    wpInsertPopupMenuItems(menu, 0, Library(), kMenuOpen);
    const bool modified = WPDataFile::wpModifyPopupMenu(menu, position);
    for (uint16_t item = kFirstAssociation; item <= kLastAssociation; item++)
        WinSendMsg(menu, MM_DELETEITEM, Words(item, true), 0);
    return modified;
}

bool TextoraDocObj::wpAddSettingsPages(HWND notebook) {
    Trace();
    if (!WPDataFile::wpAddSettingsPages(notebook)) return false;
    std::optional<DocInfoStruct> read = ReadDocInfo(wpQueryRealName());
    if (!read) return true;
    if (read->kind == DocKind::Older && read->author.empty()) read->author = Text(kTextUnknown);
    const std::shared_ptr<const DocInfoStruct> info(new DocInfoStruct(std::move(*read)));
    info_ = info;
    if (info->kind == DocKind::Protected) {
        AddProtectedDocInfoPage(notebook);
    } else if (info->kind == DocKind::Older) {
        AddQsd2DocInfoPage(notebook);
        AddQsdDocInfoPage(notebook);
    } else {
        if (info->preview) AddPreviewDocInfoPage(notebook);
        AddDocInfoPage(notebook);
    }
    return true;
}

class M_TextoraDocObj : public Metaclass<TextoraDocObj> {
public:
    M_TextoraDocObj() : Metaclass(kClassName, "WPDataFile") {}

    void wpclsInitData() override { TraceClass(), Metaclass::wpclsInitData(), SetStartPending(false); }
    void wpclsUnInitData() override { TraceClass(), SetStartPending(false), Metaclass::wpclsUnInitData(); }
    std::string wpclsQueryTitle() override { return TraceClass(), Text(kTextType); }
    std::string wpclsQueryInstanceType() override { return TraceClass(), Text(kTextType); }
    std::string wpclsQueryInstanceFilter() override { return TraceClass(), "*.txd,*.qsd,*.txm"; }
    ICONINFO wpclsQueryIconData() override { return TraceClass(), ICONINFO{Library(), kIconDocument}; }
    uint32_t wpclsQueryDefaultView() override { return TraceClass(), kOwnView; }
    bool wpclsCreateDefaultTemplates(WPFolder* folder) override {
        return TraceClass(), CreateTemplateFolders(folder), true;
    }
};

} // namespace

} // namespace wrdclass

SOM_CLASS(TextoraDocObj, wrdclass::M_TextoraDocObj)

VELX_ORDINALS = {{1, (void*)TextoraDocObjNewClass},
                 {2, &TextoraDocObjClassData},
                 {3, &TextoraDocObjCClassData},
                 {4, (void*)M_TextoraDocObjNewClass},
                 {5, &M_TextoraDocObjCClassData},
                 {6, &M_TextoraDocObjClassData},
                 {}};

// The desktop calls this function at each start until it returns true.
VELX_API bool InstallObjects() { return WinRegisterObjectClass(wrdclass::kClassName, wrdclass::kLibrary); }
