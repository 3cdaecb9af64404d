// What a document is called: in its window's title, in menus, and by the program that opened it.
#include "docmodel/docmodel_api.h"
#include "platform/control/files/shown_names.h"
#include "support/memory.h"
#include "support/own_atoms.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/strings.h"
#include "viewer/doc/doc_server.h"
#include "viewer/doc/info/doc_info.h"
#include "viewer/doc/lifetime.h"
#include "viewer/doc/opening/recent_files.h"

#include <cstring>

using namespace viewer;

namespace {

constexpr int32_t kTitleSize = 256;

// Whether the window shows the title from the information dictionary instead of the file name. It does so if
// the file asks for a window that fits its page, and the title is shorter than `size`.
bool WantsInfoTitle(PDDoc* pdDoc, int32_t size) {
    if (!PDDocGetKioskBool(pdDoc, atom::FitWindow, false)) return false;
    const int32_t length = PDDocGetInfo(pdDoc, "Title", nullptr, 0);
    return length > 0 && length < size;
}

int32_t GetTitle(UIDoc* doc, bool useInfoTitle, char* buffer, int32_t size) {
    if (!buffer || size < 1) return 0;
    UIDocBuildTitle(doc, doc->pdDoc, doc->title ? doc->title->c_str() : nullptr, useInfoTitle, buffer, size);
    return int32_t(strlen(buffer));
}

} // namespace

void UIDocBuildTitle(UIDoc*, PDDoc* pdDoc, const char* title, RTBool useInfoTitle, char* buffer,
                     int32_t size) {
    if (!buffer || size < 1) return;
    // Characters outside the code page are written as aliases (shown_names.h), which must not be cut. So if a
    // title that is too long has such characters, the whole title is replaced by a single alias.
    std::string given = title ? title : "";
    if (given.size() >= size_t(size)) given = platform::TextShownAs(platform::ShownUtf8(given));
    CopyText(given, buffer, size);
    if (title) return;
    RTIgnoreErrors([&] {
        if (useInfoTitle && WantsInfoTitle(pdDoc, size))
            CopyText(InfoText(pdDoc, "Title", size - 1), buffer, size);
    });
    if (!*buffer) RTIgnoreErrors([&] { PDDocGetFileName(pdDoc, buffer, size); });
}

char* AllocTitleFromPDDoc(PDDoc* pdDoc, const char* title) {
    auto* buffer = static_cast<char*>(RTmalloc(kTitleSize));
    UIDocBuildTitle(nullptr, pdDoc, title, true, buffer, kTitleSize);
    return buffer;
}

int32_t UIDocGetTitle(UIDoc* doc, char* buffer, int32_t size) { return GetTitle(doc, false, buffer, size); }
int32_t UIDocGetWindowTitle(UIDoc* doc, char* buffer, int32_t size) {
    return GetTitle(doc, true, buffer, size);
}
int32_t UIDocGetFileName(UIDoc* doc, char* buffer, int32_t size) {
    return doc ? UIDocGetTitle(doc, buffer, size) : 0;
}

void UIDocRefreshName(UIDoc* doc) {
    char title[kTitleSize];
    UIDocGetWindowTitle(doc, title, sizeof title);
    RTFile* file = PDDocGetFile(doc->pdDoc);
    const RTPathPtr path(RTFileAcquirePathName(file), {RTFileGetFileSys(file)});
    CallSlot(doc->server, &UIDocServer::resetName, doc, title, path.get());
    if (doc->windowMenuItem) UIAppUpdateWindowMenuItem(doc, doc->windowMenuItem);
    if (!UIDocIsExternal(doc)) UIDocRecordRecentFile(doc);
}

void UIDocSetClientName(UIDoc* doc, const char* name) {
    if (doc && name) doc->clientName = name;
}

int32_t UIDocGetClientName(UIDoc* doc, char* buffer, int32_t size) {
    return doc ? CopyText(doc->clientName, buffer, size) : 0;
}
