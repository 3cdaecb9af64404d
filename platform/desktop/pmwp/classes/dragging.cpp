#include "platform/desktop/pmwp/classes/dragging.h"

#include "platform/desktop/pmwp/views/user_task.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/windows/session.h"

using namespace platform::desktop;

namespace {

std::string NameOf(HSTR string) {
    std::string name(DrgQueryStrNameLen(string), '\0');
    DrgQueryStrName(string, uint32_t(name.size() + 1), name.data());
    return name;
}

std::string PathOf(const DRAGITEM* item) {
    return NameOf(item->hstrContainerName) + NameOf(item->hstrSourceName);
}

} // namespace

bool WPObject::wpFormatDragItem(DRAGITEM* item) {
    // A dragged file can be found by its path. So it gets no new handle here, because the number of handles
    // is limited. All other objects need a handle.
    auto* own = dynamic_cast<WPFileSystem*>(this);
    const bool hasName = own && own->wpQueryRealName().size() > 2;
    item->ulItemID = IsFreed() ? 0 : hasName ? KnownHandle() : wpQueryHandle();
    if (IsFreed() || (!item->ulItemID && !hasName)) return false;
    item->fsSupportedOps = DO_COPYABLE | DO_MOVEABLE | DO_LINKABLE;
    auto* file = dynamic_cast<WPFileSystem*>(Target());
    item->hstrRMF = DrgAddStrHandle(file ? "<DRM_OBJECT,DRF_OBJECT>,<DRM_OS2FILE,DRF_UNKNOWN>"
                                         : "<DRM_OBJECT,DRF_OBJECT>");
    if (!file) return true;
    const auto [folder, name] = SplitPath(file->wpQueryRealName());
    item->hstrContainerName = DrgAddStrHandle((folder + '\\').c_str());
    item->hstrSourceName = DrgAddStrHandle(name.c_str());
    return true;
}

WPObject* ObjectOfDragItem(const DRAGITEM* item) {
    if (!item) return nullptr;
    if (item->ulItemID && DrgVerifyRMF(item, "DRM_OBJECT", nullptr))
        return wpclsQueryObject(HOBJECT(item->ulItemID));
    const std::string path = PathOf(item);
    // This function is called for each dragged file whenever the pointer moves. So files from this process
    // are not read again if they are in memory.
    WPFileSystem* known = platform::IsOwnWindow(item->hwndItem) ? TheWorkplace().InMemory(path) : nullptr;
    return known ? known : TheWorkplace().ByPath(path);
}

std::vector<WPObject*> DraggedObjects(DRAGINFO* info) {
    // If files are dragged from a program of the host, their paths are known only after the drop. So the user
    // has to wait now until the drives of these files have answered.
    std::vector<std::string> paths;
    for (uint32_t i = 0; const DRAGITEM* item = DrgQueryDragitemPtr(info, i); i++)
        if (!item->ulItemID && !info->hwndSource) paths.push_back(PathOf(item));
    const AwaitedFiles files(nullptr, paths, kTextNoAnswer);
    if (!files) return {};
    std::vector<WPObject*> objects;
    for (uint32_t i = 0; const DRAGITEM* item = DrgQueryDragitemPtr(info, i); i++)
        if (WPObject* object = ObjectOfDragItem(item)) objects.push_back(object);
    return objects;
}

uint16_t DragOperation(const DRAGINFO* info) {
    return info->hwndSource && platform::IsOwnWindow(info->hwndSource) ? info->usOperation
                                                                       : uint16_t(DO_LINK);
}
