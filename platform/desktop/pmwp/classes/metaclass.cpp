// The standard classes, and the functions that load other classes.
#include "platform/desktop/pmwp/classes/metaclass.h"

#include "platform/control/bytes.h"
#include "platform/desktop/pmwp/classes/addresses.h"
#include "platform/desktop/pmwp/classes/launch_pad.h"
#include "platform/desktop/pmwp/classes/palettes.h"
#include "platform/desktop/pmwp/classes/printers.h"
#include "platform/desktop/pmwp/classes/references.h"
#include "platform/desktop/pmwp/classes/som.h"
#include "platform/desktop/pmwp/resources.h"
#include "platform/desktop/pmwp/workplace/faulty_libraries.h"
#include "platform/desktop/pmwp/workplace/own_starts.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/controls/string_table.h"
#include "platform/windows/pointer.h"

#include <algorithm>

namespace platform::desktop {

namespace {

constexpr char kShellModule[] = "PMWP";

template <class Instance> std::unique_ptr<WPObject> New() { return std::make_unique<Instance>(); }
std::unique_ptr<WPObject> NoInstances() { return nullptr; }

// A standard class. If a value is 0, the value of the parent class is used.
struct Standard {
    const char *name, *parent;
    std::unique_ptr<WPObject> (*make)();
    int icon = 0, title = 0;
    uint32_t view = 0, style = 0;
};
constexpr uint32_t kFixed = OBJSTYLE_NODELETE | OBJSTYLE_NOCOPY;
constexpr Standard kStandardClasses[] = {
    {"WPObject", "", NoInstances, kIconObject, kTextObject, OPEN_SETTINGS},
    {"WPAbstract", "WPObject", New<WPAbstract>},
    {"WPTransient", "WPObject", New<WPTransient>},
    {"WPFileSystem", "WPObject", NoInstances},
    {"WPDataFile", "WPFileSystem", New<WPDataFile>, kIconFile, kTextDataFile, OPEN_RUNNING},
    {"WPProgramFile", "WPDataFile", New<WPProgramFile>, kIconProgram, kTextProgram},
    {"WPUrl", "WPDataFile", New<WPUrl>, kIconAddress, kTextAddress},
    {"WPFolder", "WPFileSystem", New<WPFolder>, kIconFolder, kTextFolder, OPEN_CONTENTS},
    {"WPDesktop", "WPFolder", New<WPDesktop>, kIconDesktop, kTextDesktop, 0, kFixed | OBJSTYLE_NOMOVE},
    {"WPStartup", "WPFolder", New<WPStartup>, 0, kTextStartup},
    {"WPTemplates", "WPFolder", New<WPFolder>, 0, kTextTemplates},
    {"WPDrives", "WPFolder", New<WPDrives>, kIconDrives, kTextDrives},
    {"WPPrinters", "WPFolder", New<WPPrinters>, kIconPrinters, kTextPrinters},
    {"WPProgramGroup", "WPFolder", New<WPFolder>},
    {"WPNetwork", "WPFolder", New<WPFolder>},
    {"WPNetgrp", "WPFolder", New<WPFolder>},
    {"WPServer", "WPFolder", New<WPFolder>},
    {"WPProgram", "WPAbstract", New<WPProgram>, kIconProgram, kTextProgram, OPEN_RUNNING},
    {"WPShadow", "WPAbstract", New<WPShadow>, 0, kTextShadow, 0, CLSSTYLE_NEVERTEMPLATE},
    {"MMShadow", "WPShadow", New<WPShadow>},
    {"WPNetLink", "WPShadow", New<WPShadow>},
    {"WPDisk", "WPAbstract", New<WPDisk>, kIconDisk, kTextDrive, OPEN_CONTENTS, kFixed | OBJSTYLE_NOMOVE},
    {"WPLaunchPad", "WPAbstract", New<WPLaunchPad>, kIconLaunchPad, kTextLaunchPad, OPEN_CONTENTS},
    {"WPHost", "WPAbstract", New<WPAbstract>, kIconAddress},
    {"WPPrinter", "WPAbstract", New<WPPrinter>, kIconPrinter, kTextPrinter, OPEN_CONTENTS},
    {"WPRPrinter", "WPPrinter", New<WPPrinter>},
    {"WPPalette", "WPAbstract", New<WPPalette>, kIconColors, kTextColors, OPEN_CONTENTS},
    {"WPFontPalette", "WPPalette", New<WPPalette>, kIconFonts, kTextFonts},
    {"WPColorPalette", "WPPalette", New<WPPalette>},
    {"WPSchemePalette", "WPPalette", New<WPPalette>, kIconSchemes, kTextSchemes},
};

class StandardClass : public M_WPObject {
public:
    explicit StandardClass(const Standard& row) : M_WPObject(row.name, row.parent), row_(row) {}

    std::unique_ptr<WPObject> somNew() override { return row_.make(); }
    std::string wpclsQueryTitle() override {
        return row_.title ? Text(TextId(row_.title)) : M_WPObject::wpclsQueryTitle();
    }
    ICONINFO wpclsQueryIconData() override {
        return row_.icon ? ICONINFO{ShellModule(), row_.icon} : M_WPObject::wpclsQueryIconData();
    }
    uint32_t wpclsQueryStyle() override { return row_.style | M_WPObject::wpclsQueryStyle(); }
    uint32_t wpclsQueryDefaultView() override {
        return row_.view ? row_.view : M_WPObject::wpclsQueryDefaultView();
    }

private:
    const Standard& row_;
};

const Standard* FindStandard(std::string_view name) {
    const Standard* row =
        std::ranges::find(kStandardClasses, name, [](auto& each) { return std::string_view(each.name); });
    return row == std::end(kStandardClasses) ? nullptr : row;
}

// A class with the types and names of its files. The class is asked for them only once.
struct FileClass {
    M_WPObject* metaclass;
    std::string types, filters;
};

// All classes that have been loaded. If a class is being loaded or could not be loaded, `byName` has null for
// it. Classes are never deleted, because their objects stay in memory.
struct Registry {
    std::map<std::string, M_WPObject*, std::less<>> byName;
    std::vector<std::unique_ptr<M_WPObject>> all;
    std::optional<std::vector<FileClass>> ofFiles; // registered classes for files
};
Registry& Classes() {
    static Registry* registry = new Registry;
    return *registry;
}

M_WPObject* LoadClass(std::string_view name) {
    Module* module = somLocateClassModule(name);
    void* entry = module ? ModuleEntry(module, (std::string(name) + "NewClass").c_str()) : nullptr;
    if (!entry || HasFaulted(module)) return nullptr;
    NoteClassLibrary(module, entry);
    M_WPObject* made = nullptr;
    const bool survived = SurvivesFaults([&] {
        made = reinterpret_cast<M_WPObject* (*)(int, int)>(entry)(kSomMajorVersion, kSomMinorVersion);
        if (made) made->wpclsInitData();
    });
    if (made) Classes().all.emplace_back(made);
    return survived && made && made->somGetName() == name && made->somGetParent() ? made : nullptr;
}

void MakeTemplate(M_WPObject* objectClass) {
    WPFolder* templates = FolderNamed(kTemplatesId);
    if (!templates || objectClass->wpclsCreateDefaultTemplates(templates) ||
        objectClass->wpclsQueryStyle() & CLSSTYLE_NEVERTEMPLATE)
        return;
    for (WPObject* object : templates->wpQueryContent())
        if (object->somGetClass()->somGetName() == objectClass->somGetName()) return;
    objectClass->wpclsNew("", SetupString("TEMPLATE=YES"), templates);
}

void SetModuleOfClass(const std::string& name, const std::string& module) {
    TheWorkplace().system.Write(kClassModules, name, module.empty() ? "" : Terminated(module));
    Classes().byName.erase(name);
    Classes().ofFiles.reset();
}

} // namespace

Module* ShellModule() {
    static Module* module = LoadModule(kShellModule);
    return module;
}

std::string Text(TextId id, const std::string& name) { return LoadText(ShellModule(), id, {name}); }

HPOINTER ShellIcon(Icon icon) {
    static auto* loaded = new std::map<Icon, HPOINTER>;
    HPOINTER& pointer = (*loaded)[icon];
    return pointer ? pointer : pointer = WinLoadPointer(ShellModule(), icon);
}

M_WPObject* ClassOfFile(const std::string& name, const std::string& type) {
    if (!Classes().ofFiles) {
        std::vector<FileClass> found;
        for (const std::string& registered : TheWorkplace().system.Keys(kClassModules))
            if (M_WPObject* each = somFindClass(registered); each && each->somDescendedFrom("WPDataFile"))
                found.push_back({each, each->wpclsQueryInstanceType(), each->wpclsQueryInstanceFilter()});
        Classes().ofFiles = found;
    }
    for (const FileClass& each : *Classes().ofFiles)
        if (MatchesAny(each.types, type)) return each.metaclass;
    for (const FileClass& each : *Classes().ofFiles)
        if (MatchesAny(each.filters, name)) return each.metaclass;
    return nullptr;
}

std::vector<OBJCLASS> AllClasses() {
    std::vector<OBJCLASS> classes;
    for (const Standard& row : kStandardClasses) classes.push_back({row.name, kShellModule});
    const Profile& system = TheWorkplace().system;
    for (const std::string& name : system.Keys(kClassModules))
        classes.push_back({name, system.Read(kClassModules, name).c_str()});
    return classes;
}

uint32_t RegisterClass(const std::string& name, const std::string& module) {
    if (FindStandard(name)) return WPERR_PROTECTED_CLASS;
    if (name.empty()) return WPERR_INVALID_CLASS;
    const std::string before = TheWorkplace().system.Read(kClassModules, name).c_str();
    if (before == module && somFindClass(name)) return 0;
    SetModuleOfClass(name, module);
    AllowLibrary(module);
    if (Module* library = somLocateClassModule(name)) Forgive(library);
    if (M_WPObject* loaded = somFindClass(name)) return MakeTemplate(loaded), 0;
    SetModuleOfClass(name, before);
    return WPERR_INVALID_CLASS;
}

// Unregisters a class. Until the shell ends, its objects stay as they are. In the next shell, they belong to
// another class, such as WPAbstract.
uint32_t DeregisterClass(const std::string& name) {
    if (FindStandard(name)) return WPERR_PROTECTED_CLASS;
    if (TheWorkplace().system.Read(kClassModules, name).empty()) return WPERR_INVALID_CLASS;
    if (M_WPObject* loaded = Classes().byName[name]) loaded->wpclsUnInitData();
    SetModuleOfClass(name, "");
    return 0;
}

} // namespace platform::desktop

using namespace platform;
using namespace platform::desktop;

M_WPObject* somFindClass(std::string_view name) {
    Registry& classes = Classes();
    if (const auto known = classes.byName.find(name); known != classes.byName.end()) return known->second;
    // A class cannot be found while it is being loaded. So if a class is its own ancestor, it gets no parent,
    // and LoadClass refuses it.
    classes.byName[std::string(name)] = nullptr;
    const Standard* row = FindStandard(name);
    M_WPObject* found =
        row ? classes.all.emplace_back(std::make_unique<StandardClass>(*row)).get() : LoadClass(name);
    return classes.byName[std::string(name)] = found;
}

platform::Module* somLocateClassModule(std::string_view name) {
    if (FindStandard(name)) return ShellModule();
    const std::string module = TheWorkplace().system.Read(kClassModules, std::string(name)).c_str();
    return module.empty() || !MayLoadLibrary(module) ? nullptr : platform::LoadModule(module);
}

M_WPObject::M_WPObject(std::string name, std::string_view parentName)
    : name_(std::move(name)), parent_(parentName.empty() ? nullptr : somFindClass(parentName)) {}

bool M_WPObject::somDescendedFrom(std::string_view name) const {
    return name_ == name || (parent_ && parent_->somDescendedFrom(name));
}

WPObject* M_WPObject::wpclsNew(const std::string& title, const SetupString& setup, WPFolder* folder) {
    return TheWorkplace().Create(this, title, setup, folder);
}

std::string M_WPObject::wpclsQueryTitle() { return parent_ ? parent_->wpclsQueryTitle() : name_; }
ICONINFO M_WPObject::wpclsQueryIconData() { return parent_ ? parent_->wpclsQueryIconData() : ICONINFO(); }
uint32_t M_WPObject::wpclsQueryStyle() { return parent_ ? parent_->wpclsQueryStyle() : 0; }
uint32_t M_WPObject::wpclsQueryDefaultView() {
    return parent_ ? parent_->wpclsQueryDefaultView() : OPEN_SETTINGS;
}

HELPINFO M_WPObject::wpclsQueryDefaultHelp() {
    return parent_ ? parent_->wpclsQueryDefaultHelp() : HELPINFO();
}
POINTL M_WPObject::wpclsQuerySettingsPageSize() {
    return parent_ ? parent_->wpclsQuerySettingsPageSize() : POINTL();
}

HPOINTER M_WPObject::wpclsQueryIcon() {
    if (icon_) return icon_;
    const ICONINFO data = wpclsQueryIconData();
    if (data.module) icon_ = WinLoadPointer(data.module, data.resource);
    return icon_ || !parent_ ? icon_ : parent_->wpclsQueryIcon();
}
