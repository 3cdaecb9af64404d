// The files that actions name: their paths, the parameters of Launch actions, and short paths for the user.
#include "viewer/annots/action_files.h"
#include "viewer/base/alerts.h"

#include "docmodel/navigation/actions.h"
#include "docmodel/text/host_encoding.h"
#include "objects/containers.h"
#include "viewer/annots/action_handler.h"
#include "viewer/base/strings.h"
#include "viewer/doc/doc.h"

using namespace viewer;

RTPathName viewer::AcquireLinkedPath(PDDoc* doc, PDFileSpec spec, const RTFileSys* fileSys) {
    RTFile* file = PDDocGetFile(doc);
    const bool sameSystem = RTFileGetFileSys(file) == fileSys;
    // The path of the document's file means something only to its own file system. For another
    // one, `base` is null and a relative path has no starting folder.
    const RTPathPtr base(sameSystem ? RTFileAcquirePathName(file) : nullptr, {fileSys});
    return PDFileSpecAcquireRTPath(spec, base.get());
}

RTBool GetOpenFileInfo(UIDoc* doc, PDAction action, char* buffer, int32_t size, RTPathName* path,
                       const RTFileSys** fileSys) {
    // Stays false both for an action without a valid file, which shows no alert, and after an
    // error, which does.
    bool found = false;
    const RTErrorCode error = RTTry([&] {
        const PDFileSpec spec = PDActionGetFileSpec(action);
        if (!PDFileSpecIsValid(spec)) return;
        const RTFileSys* system = PDFileSpecGetFileSys(spec);
        if (buffer) PDFileSpecGetDIPath(spec, buffer, size);
        // The caller owns this path and must release it in the file system `system`. Nothing after
        // this line can raise an error, so a failed call leaves no path to release. The path can
        // be null although the function returns true.
        if (path) *path = AcquireLinkedPath(UIDocGetPDDoc(doc), spec, system);
        if (fileSys) *fileSys = system;
        found = true;
    });
    UIDocAlertError(doc, kAlertContextLaunch, error);
    return found;
}

static void CopyStringEntry(LumObj dict, RTAtom key, const char* missing, char* buffer, int32_t size) {
    // A null buffer means that the caller does not want this entry, so its type is not checked
    // either.
    if (!buffer) return;
    const LumObj value = LumDictGet(dict, key);
    if (LumObjIsNull(value)) return void(CopyText(missing, buffer, size));
    if (!LumObjIs(value, kLumString)) Raise(kErrorBadAction);
    int32_t length = 0;
    const uint8_t* bytes = LumStringValue(value, &length);
    CopyText({reinterpret_cast<const char*>(bytes), size_t(length)}, buffer, size);
}

RTBool GetWinOpenFileInfo(UIDoc* doc, PDAction action, char* file, int32_t fileSize, char* directory,
                          int32_t directorySize, char* operation, int32_t operationSize, char* parameters,
                          int32_t parametersSize) {
    // Clears the results first, so that they are empty if the action has no Win entry. An error in
    // a later entry can still leave earlier ones filled, so callers must check the return value.
    CopyText("", file, fileSize);
    CopyText("", directory, directorySize);
    CopyText("", operation, operationSize);
    CopyText("", parameters, parametersSize);
    bool found = false;
    const RTErrorCode error = RTTry([&] {
        const LumObj win = LumDictGet(action, atom::Win);
        if (LumObjIsNull(win)) return;
        // A missing Win entry is normal, but one that is not a dictionary or names no file is an
        // error that the user sees.
        if (!LumObjIs(win, kLumDict) || !LumDictKnown(win, atom::F)) Raise(kErrorBadAction);
        CopyStringEntry(win, atom::F, "", file, fileSize);
        CopyStringEntry(win, atom::D, "", directory, directorySize);
        CopyStringEntry(win, atom::O, "open", operation, operationSize);
        CopyStringEntry(win, atom::P, "", parameters, parametersSize);
        found = true;
    });
    UIDocAlertError(doc, kAlertContextLaunch, error);
    return found;
}

// Returns the length of the beginning of `path` that ShortenPath keeps if there is room, such as "C:\" or
// "/home/".
static size_t RootLength(std::string_view path, char separator) {
    // May exceed the length of `path`, as for ".." alone. ShortenPath limits the sum afterwards.
    if (path.starts_with("..")) return 3;
    if (separator == '\\') return path.size() > 1 && path[1] == ':' ? 3 : path.starts_with('\\') ? 1 : 0;
    if (path.starts_with("//")) return 2;
    if (!path.starts_with('/')) return 0;
    // For "/home/x", the search from 1 finds the separator at 5, and the result is 6.
    const size_t end = path.find(separator, 1);
    return end == path.npos ? path.size() : end + 1;
}

static size_t CharacterLength(std::string_view text) {
    // A first byte at the very end counts as one, so callers cannot remove more than is left.
    return text.size() > 1 && PDIsHostFirstByte(reinterpret_cast<const uint8_t*>(text.data())) ? 2 : 1;
}

// Returns the last component of a path. Skips double-byte characters as a whole, because their second byte
// may look like a separator.
static std::string_view LastComponent(std::string_view path, char separator) {
    // Without a separator, the whole path is the last component. After a separator at the end, it
    // is empty.
    std::string_view last = path;
    for (; !path.empty(); path.remove_prefix(CharacterLength(path)))
        if (path.front() == separator) last = path.substr(1);
    return last;
}

void ShortenPath(char* path, int32_t maxLength, char separator, int32_t start) {
    constexpr size_t kRoomAfterRoot = 8;
    const std::string_view text = path;
    const size_t most = size_t(std::max(maxLength, 0));
    if (text.size() <= most) return;

    // `start` is the offset in the text at which the path begins. What precedes it is kept like
    // the root.
    size_t root = std::min(size_t(std::max(start, 0)), text.size());
    root += RootLength(text.substr(root), separator);
    // Leaves 8 bytes for the dots and the end of the name. As the text is longer than `most`,
    // `root` is now also within the text, which substr requires below.
    root = std::min(root, most - std::min(most, kRoomAfterRoot));

    std::string result = std::string(text.substr(0, root)) + "...";
    std::string_view name = LastComponent(text.substr(root), separator);
    // With `most` 20, "C:\Documents\Reports\Summary.txt" becomes "C:\...\Summary.txt", 18 bytes.
    // With 12, there is no room for the separator, and the name loses its beginning:
    // "C:\...ry.txt".
    if (result.size() + 1 + name.size() <= most) result += separator;
    while (!name.empty() && result.size() + name.size() > most) name.remove_prefix(CharacterLength(name));
    // `name` still points into `path`, so it must be appended before `path` is overwritten. The +
    // 1 is for the terminating null; the buffer has room for it because the old text was longer.
    CopyText(result.append(name), path, int32_t(most) + 1);
}
