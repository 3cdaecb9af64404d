// The class model of the desktop.
//
// A class of objects is a C++ class derived from WPObject. The properties of the whole class are in its
// metaclass, which is derived from M_WPObject and has a single object. A class library exports a function
// that creates this object:
//
//     struct M_Note : Metaclass<Note> {
//         M_Note() : Metaclass("Note", "WPDataFile") {}
//         std::string wpclsQueryInstanceFilter() override { return "*.TXT"; }
//     };
//     VELX_API M_WPObject* NoteNewClass(int major, int minor) { return new M_Note; }
//
// The macro in som.h defines that function, and other names that a library can export. Everything in this
// file runs in the desktop shell, on one thread at a time.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/desktop/objects.h"
#include "platform/desktop/setup_string.h"
#include "platform/windows/types.h"

#include <memory>
#include <utility>

class WPObject;
class WPFolder;

struct ICONINFO {
    platform::Module* module = nullptr;
    int resource = 0;
};

// A document that explains an object. If `library` is empty, it is the desktop's guide.
struct HELPINFO {
    // The number of the page that explains the object. If it is 0, the object's menu has no item for help
    // (WPObject::wpFilterPopupMenu). All other numbers have the same effect, because the document always
    // opens at its beginning.
    uint32_t panel = 0;
    std::string library;
};

// A column of the details view, and the value that an object has in it.
struct DETAILSCOLUMN {
    std::string title;
    int32_t characters = 0; // its width
    bool isNumber = false;
};
struct DETAIL {
    std::string text;
    int64_t order = 0; // objects are sorted by this, and then by the text
};

enum : uint32_t { // styles of an object, or of all objects of a class
    OBJSTYLE_NOMOVE = 0x2,
    OBJSTYLE_NOLINK = 0x4,
    OBJSTYLE_NOCOPY = 0x8,
    CLSSTYLE_NEVERTEMPLATE = 0x10,
    OBJSTYLE_TEMPLATE = 0x20,
    OBJSTYLE_NODELETE = 0x40,
    OBJSTYLE_NOPRINT = 0x80,
    OBJSTYLE_NODRAG = 0x100,
    OBJSTYLE_NOTVISIBLE = 0x200,
    OBJSTYLE_NOSETTINGS = 0x400,
    OBJSTYLE_NORENAME = 0x800,
    OBJSTYLE_NODROP = 0x1000,
    OBJSTYLE_NODROPON = 0x2000,
    OBJSTYLE_LOCKEDINPLACE = 0x20000,
};

class VELX_TYPE M_WPObject {
public:
    M_WPObject(std::string name, std::string_view parentName);
    virtual ~M_WPObject() = default;

    const std::string& somGetName() const { return name_; }
    M_WPObject* somGetParent() const { return parent_; } // null for the root, or if the parent is missing
    bool somDescendedFrom(std::string_view name) const;  // or is that class
    // Returns a new object that is neither stored nor in a folder.
    virtual std::unique_ptr<WPObject> somNew() = 0;

    // Creates an object in `folder`. Returns null if this fails. Then WinGetLastError returns the reason.
    WPObject* wpclsNew(const std::string& title, const SetupString& setup, WPFolder* folder);

    virtual void wpclsInitData() {}
    virtual void wpclsUnInitData() {}
    // The functions from wpclsQueryTitle to wpclsQuerySettingsPageSize return the values of the parent's
    // metaclass, unless a class overrides them.
    virtual std::string wpclsQueryTitle();
    virtual ICONINFO wpclsQueryIconData();
    virtual uint32_t wpclsQueryStyle();
    virtual uint32_t wpclsQueryDefaultView();
    virtual HELPINFO wpclsQueryDefaultHelp();
    virtual std::vector<DETAILSCOLUMN> wpclsQueryDetailsInfo(); // a class adds its own to the parent's
    // Returns the minimum width and height of the pages in the settings window of an object of this class, in
    // dialog units.
    virtual POINTL wpclsQuerySettingsPageSize();
    // A file whose record names no class belongs to this class if its name matches wpclsQueryInstanceFilter,
    // or if its type matches wpclsQueryInstanceType. These functions return patterns, separated by commas.
    virtual std::string wpclsQueryInstanceFilter() { return ""; }
    virtual std::string wpclsQueryInstanceType() { return ""; }
    // Creates templates in the given folder when the class is registered. If this function returns false, the
    // shell creates a template, unless the folder already contains an object of this class, or the class has
    // the style CLSSTYLE_NEVERTEMPLATE.
    virtual bool wpclsCreateDefaultTemplates(WPFolder*) { return false; }

    HPOINTER wpclsQueryIcon();

private:
    std::string name_;
    M_WPObject* parent_;
    HPOINTER icon_ = 0;
};

template <class Instance> class Metaclass : public M_WPObject {
public:
    using M_WPObject::M_WPObject;
    std::unique_ptr<WPObject> somNew() override { return std::make_unique<Instance>(); }
};

// Returns the class with this name. Returns null if the class is unknown, or if its library is missing or
// crashes.
VELX_TYPE M_WPObject* somFindClass(std::string_view name);
VELX_TYPE platform::Module* somLocateClassModule(std::string_view name);

// These functions return null if there is no such object. An object stays in memory until the shell ends,
// even after wpFree.
VELX_TYPE WPObject* wpclsQueryObject(HOBJECT handle);
VELX_TYPE WPObject* wpclsQueryObjectFromName(const std::string& identifierOrPath);
