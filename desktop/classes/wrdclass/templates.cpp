#include "desktop/classes/wrdclass/templates.h"

#include "desktop/classes/wrdclass/resources.h"
#include "desktop/classes/wrdclass/word_processor.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/files/whole_file.h"
#include "platform/desktop/pmwp/classes/files.h"

#include <algorithm>

namespace wrdclass {

namespace {

constexpr size_t kLargestTemplate = 256 << 20;

// A folder for templates. `title` is the number of the text that is the folder's title. `templates` contains
// the number of a text for each template in the folder. This text is both the template's title and the name
// of its file.
struct Folder {
    const char *name, *parent; // parts of the folders' identifiers, see IdOf
    int closedIcon;            // the icon for the open folder has the next number
    int title;
    std::vector<int> templates;
};
const Folder kRoot = {"", nullptr, 117, 134, {135}};
const Folder kFolders[] = {
    {"Outline", "", 153, 204, {207}},
    {"Newsletter", "", 155, 163, {130, 129, 128}},
    {"Memo", "", 153, 162, {140, 121, 120}},
    {"Letter", "", 151, 161, {139, 138, 119, 118}},
    {"Label", "", 147, 206, {209}},
    {"Internet", "", 149, 160, {136}},
    {"InternetPersonal",
     "Internet",
     149,
     142,
     {203, 202, 201, 200, 199, 198, 197, 196, 195, 194, 193, 192, 191, 190}},
    {"InternetCorp",
     "Internet",
     149,
     141,
     {189, 188, 187, 186, 185, 184, 183, 182, 181, 180, 179, 178, 177, 176, 175, 174}},
    {"Form", "", 147, 159, {127, 126, 125}},
    {"Fax", "", 145, 158, {137, 124, 123, 122}},
    {"Card", "", 153, 214, {213, 212, 211, 210}},
    {"Calendar", "", 143, 157, {132, 133, 131}},
    {"Booklet", "", 155, 205, {208}},
};

std::string IdOf(const std::string& name) { return "<TX97TemplFolder" + name + '>'; }

WPFolder* FolderWithId(const std::string& id) {
    return id.empty() ? nullptr : dynamic_cast<WPFolder*>(wpclsQueryObjectFromName(id));
}

// Moves an installed template into `folder`, as a new object. The original file is deleted only after the new
// one has been written.
void CreateATemplate(const std::string& sourceFolder, const std::string& title, WPFolder* folder) {
    const std::string source = sourceFolder + title;
    std::string bytes;
    if (platform::ReadWholeFile(source, kLargestTemplate, &bytes)) return;
    auto* made = dynamic_cast<WPFileSystem*>(
        somFindClass(kClassName)->wpclsNew(title, SetupString("TEMPLATE=YES;NODELETE=NO;"), folder));
    if (!made) return;
    if (platform::ReplaceWholeFile(made->wpQueryRealName(), bytes) == 0)
        DosDelete(source.c_str());
    else
        made->wpFree();
}

// Creates a folder with its templates. Returns null if the folder exists or cannot be created.
WPFolder* CreateFolder(const Folder& folder, M_WPObject* folderClass, WPFolder* parent,
                       const std::string& sourceFolder) {
    if (!parent || wpclsQueryObjectFromName(IdOf(folder.name))) return nullptr;
    const std::string library = std::string(",") + kLibrary + ';';
    const SetupString setup("OBJECTID=" + IdOf(folder.name) +
                            ";ICONRESOURCE=" + std::to_string(folder.closedIcon) + library +
                            "ICONNRESOURCE=1," + std::to_string(folder.closedIcon + 1) + library);
    std::string name = Text(folder.title);
    std::ranges::replace(name, '^', '\n'); // a ^ stands for a line break, as in setup strings
    auto* made = dynamic_cast<WPFolder*>(folderClass->wpclsNew(name, setup, parent));
    for (int title : folder.templates)
        if (made) CreateATemplate(sourceFolder, Text(title), made);
    return made;
}

} // namespace

void CreateTemplateFolders(WPFolder* place) {
    const std::string program = FindExecutable(), sourceFolder = program.substr(0, program.rfind('\\') + 1);
    WPFolder* own = program.empty() ? nullptr : FolderWithId(TemplateFolderId());
    WPFolder* root = own ? CreateFolder(kRoot, own->somGetClass(), place, sourceFolder) : nullptr;
    if (!root) return;
    root->wpCreateShadowObject(own);
    for (const Folder& folder : kFolders)
        CreateFolder(folder, own->somGetClass(), FolderWithId(IdOf(folder.parent)), sourceFolder);
}

} // namespace wrdclass
