// DOCCLASS, the desktop's class for PDF files. It gives them a type and an icon, and prints them with the
// viewer.
#include "launcher/docclass/printing.h"
#include "platform/desktop/pmwp/classes/som.h"

namespace docclass {

namespace {

constexpr char kDocumentType[] = "Vellixa Document", kFilter[] = "*PDF", kLibrary[] = "DOCCLASS";
constexpr int kIcon = 101, kMenu = 25861;
constexpr POINTL kSettingsPageSize = {200, 150};

platform::Module* module = nullptr;

void Trace(const char* method = __builtin_FUNCTION(), int line = __builtin_LINE()) {
    somTraceMethod("docclass", kClassName, "pdf_", method, line);
}
void TraceClass(const char* method = __builtin_FUNCTION(), int line = __builtin_LINE()) {
    somTraceMethod("docclass", "M_DocClass", "pdf_", method, line);
}

class DocClass : public WPDataFile {
public:
    void wpInitData() override { Trace(), WPDataFile::wpInitData(); }
    void wpUnInitData() override { Trace(), WPDataFile::wpUnInitData(); }
    bool wpSaveState() override { return Trace(), WPDataFile::wpSaveState(); }
    bool wpRestoreState() override { return Trace(), WPDataFile::wpRestoreState(); }
    bool wpAddSettingsPages(HWND notebook) override {
        return Trace(), WPDataFile::wpAddSettingsPages(notebook);
    }
    bool wpFilterPopupMenu(uint16_t command) override {
        return Trace(), WPDataFile::wpFilterPopupMenu(command);
    }
    bool wpMenuItemSelected(HWND frame, uint16_t command) override {
        return Trace(), WPDataFile::wpMenuItemSelected(frame, command);
    }
    bool wpMenuItemHelpSelected(uint16_t command) override {
        return Trace(), WPDataFile::wpMenuItemHelpSelected(command);
    }
    std::vector<DETAIL> wpQueryDetailsData() override { return Trace(), WPDataFile::wpQueryDetailsData(); }
    HWND wpOpen(uint32_t view) override { return Trace(), WPDataFile::wpOpen(view); }
    bool wpSetup(const SetupString& setup) override { return Trace(), WPDataFile::wpSetup(setup); }
    bool wpFormatDragItem(DRAGITEM* item) override { return Trace(), WPDataFile::wpFormatDragItem(item); }

    // Adds the menu items of this class to the object's popup menu. The module has no menu kMenu yet, so
    // nothing is added.
    bool wpModifyPopupMenu(HWND menu, int position) override {
        Trace();
        if (module) wpInsertPopupMenuItems(menu, 0, module, kMenu);
        return WPDataFile::wpModifyPopupMenu(menu, position);
    }

    bool wpIsPrintable() override { return true; }
    // Queues the file for printing, and always returns true. The user sees any errors.
    bool wpPrintObject(const std::string& queue) override {
        Trace();
        auto* program = dynamic_cast<Startable*>(wpQueryAssociatedProgram(kDocumentType));
        PrintSoon({program ? std::optional(program->wpQueryProgDetails()) : std::nullopt,
                   std::make_shared<const PrintsDocument>(wpQueryRealName()), queue});
        return true;
    }

    // Derived classes can override these methods.
    virtual uint32_t queryPDFPrintViewer() { return Trace(), 0; }
    virtual uint32_t setPDFPrintViewer() { return Trace(), 0; }
    virtual uint32_t soundAlarm() { return Trace(), 0; }
};

class M_DocClass : public Metaclass<DocClass> {
public:
    M_DocClass() : Metaclass(kClassName, "WPDataFile") {}

    void wpclsInitData() override {
        TraceClass();
        Metaclass::wpclsInitData();
        module = somLocateClassModule(kClassName);
    }
    void wpclsUnInitData() override { TraceClass(), Metaclass::wpclsUnInitData(); }
    std::string wpclsQueryTitle() override { return TraceClass(), Metaclass::wpclsQueryTitle(); }
    HELPINFO wpclsQueryDefaultHelp() override { return TraceClass(), Metaclass::wpclsQueryDefaultHelp(); }
    uint32_t wpclsQueryDefaultView() override { return TraceClass(), Metaclass::wpclsQueryDefaultView(); }
    std::vector<DETAILSCOLUMN> wpclsQueryDetailsInfo() override {
        return TraceClass(), Metaclass::wpclsQueryDetailsInfo();
    }
    uint32_t wpclsQueryStyle() override { return TraceClass(), Metaclass::wpclsQueryStyle(); }

    ICONINFO wpclsQueryIconData() override { return TraceClass(), ICONINFO{clsQueryModuleHandle(), kIcon}; }
    std::string wpclsQueryInstanceFilter() override { return TraceClass(), kFilter; }
    std::string wpclsQueryInstanceType() override { return TraceClass(), kDocumentType; }
    POINTL wpclsQuerySettingsPageSize() override { return TraceClass(), kSettingsPageSize; }
    // Creates no template, because an empty file is not a PDF document.
    bool wpclsCreateDefaultTemplates(WPFolder*) override { return TraceClass(), true; }

    virtual platform::Module* clsQueryModuleHandle() { return TraceClass(), module; }
    virtual const char* clsQueryDefaultFileText() { return TraceClass(), nullptr; }
};

} // namespace

} // namespace docclass

SOM_CLASS(DocClass, docclass::M_DocClass)

// Registers the class. The desktop calls this function at each start until it returns true.
VELX_API bool InstallObjects() { return WinRegisterObjectClass(docclass::kClassName, docclass::kLibrary); }
