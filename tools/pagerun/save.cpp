// pagerun save FILE OUT [-append] [KEY TEXT]: writes the document anew, or copies the file and
// appends to it what has changed. With a key and a text, that entry of its Info dictionary
// changes first.
#include "objects/save.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/store.h"
#include "platform/control/codepage.h"
#include "platform/control/drives.h"
#include "support/file.h"
#include "support/stream.h"
#include "tools/pagerun/command.h"

#include <filesystem>

namespace {

void SetInfo(LumDoc* doc, const std::string& key, const std::string& text) {
    if (!LumObjIsNull(LumDocGetEncryptDict(doc))) Raise(kErrorNotForThisObject); // it would be in the clear
    LumObj info = LumDocGetInfoDict(doc);
    if (!LumObjIs(info, kLumDict)) LumDocSetInfoDict(doc, info = LumNewDict(doc, true, 1));
    const std::string bytes = platform::FromUtf8(text);
    LumDictSetInfoEntry(info, key.c_str(), bytes.data(), int32_t(bytes.size()));
}

} // namespace

int SaveDocument(const Arguments& arguments) {
    std::vector<std::string> words = arguments.words;
    const bool appends = words.size() > 2 && words[2] == "-append";
    if (appends) words.erase(words.begin() + 2);

    LumInit([](const RTFileSys**, RTPathName* path) { *path = RTFileSysGetTempPathName(nullptr, nullptr); },
            nullptr, 0);
    AtExit end(LumFinalize);
    const bool isNew = !std::filesystem::exists(words[1]);
    if (appends && (isNew || !std::filesystem::equivalent(words[0], words[1])))
        std::filesystem::copy_file(words[0], words[1], std::filesystem::copy_options::overwrite_existing);

    RTPathPtr path(RTPathFromPlatformPath(platform::DrivePath(words[appends ? 1 : 0]).c_str()));
    RTPathPtr newPath(RTPathFromPlatformPath(platform::DrivePath(words[1]).c_str()));
    LumDocOpenParams params{.flags = !appends, .path = path.get()};
    LumDoc* doc = LumDocOpenWithParams(&params);
    if (words.size() == 4) SetInfo(doc, words[2], words[3]);

    RTFilePtr file(RTFileOpen(nullptr, newPath.get(), kFileRead | kFileWrite | kFileCreate));
    const RTErrorCode error =
        RTTry([&] { LumDocSaveFile(doc, file.get(), {.flags = appends ? 0 : kSaveFull}); });
    if (error && isNew) RTFileCloseRemove(file.release());
    if (error) Raise(error);
    return 0;
}
