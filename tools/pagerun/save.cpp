// pagerun save FILE OUT [-append] [KEY TEXT]: writes the complete document to OUT. With -append, copies the
// file to OUT and appends only what has changed. If KEY and TEXT are given, first sets this entry of the
// document information. An encrypted document stays encrypted, with the same passwords.
#include "objects/files/save.h"
#include "docmodel/security/security.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "platform/control/files/files.h"
#include "platform/control/text/utf8.h"
#include "tools/pagerun/opened.h"

#include <algorithm>
#include <filesystem>

namespace {

// Converts a text to a string of a PDF document: unchanged if it is ASCII, otherwise in UTF-16.
std::string DocumentText(const std::string& utf8) {
    if (std::ranges::all_of(utf8, [](unsigned char c) { return c < 0x80; })) return utf8;
    std::string text = "\xFE\xFF";
    for (const char16_t unit : std::filesystem::path(platform::Utf8ToUnicode(utf8)).u16string())
        text += {char(unit >> 8), char(unit)};
    return text;
}

void SetInfo(PDDoc* doc, const std::string& key, const std::string& text) {
    PDDocCheckPermission(doc, kMayChange);
    LumDoc* lumDoc = PDDocGetLumDoc(doc);
    LumObj info = LumDocGetInfoDict(lumDoc);
    if (!LumObjIs(info, kLumDict)) LumDocSetInfoDict(lumDoc, info = LumNewDict(lumDoc, true, 1));
    const std::string bytes = DocumentText(text);
    LumDictSetInfoEntry(info, key.c_str(), bytes.data(), int32_t(bytes.size()));
}

void WriteAnew(PDDoc* doc, RTFile* file) {
    void* key;
    int32_t length;
    PDDocPrepareEncryptDict(doc, &key, &length);
    const AtExit finish([&] { PDDocFinishSecuritySave(doc, &key); });
    LumDocSaveFile(PDDocGetLumDoc(doc), file, {.flags = kSaveFull, .key = key, .keyLength = length});
}

void Copy(const std::string& from, const std::string& to) {
    std::error_code error;
    if (std::filesystem::equivalent(from, to, error)) return;
    if (const int failure = platform::CopyHostFile(from, to))
        GiveUp("cannot be copied to " + to + ": " + std::generic_category().message(failure));
}

} // namespace

int SaveDocument(const Arguments& given) {
    Arguments arguments = given;
    std::vector<std::string>& words = arguments.words;
    const bool appends = words.size() > 2 && words[2] == "-append";
    if (appends) words.erase(words.begin() + 2);
    if (words.size() != 2 && words.size() != 4) return kCalledWrongly;

    // These steps come first, so that nothing is written if one of them fails.
    const Opened opened(arguments);
    if (words.size() == 4) SetInfo(opened.doc, words[2], words[3]);
    if (appends && PDDocGetFlags(opened.doc) & (kDocRebuilt | kDocOld)) Raise(kErrorMustSaveFully);

    std::error_code unknown;
    const bool isNew = !std::filesystem::exists(words[1], unknown);
    const RTErrorCode error = RTTry([&] {
        if (appends) Copy(words[0], words[1]);
        const RTFilePtr file(
            RTFileOpen(nullptr, PathOf(words[1]).get(), kFileRead | kFileWrite | kFileCreate));
        if (appends) {
            LumDocSaveFile(PDDocGetLumDoc(opened.doc), file.get(), {.flags = 0});
        } else {
            WriteAnew(opened.doc, file.get());
        }
    });
    if (error && isNew) std::filesystem::remove(words[1], unknown);
    return error ? Complain(words[1] + ": " + DescribeError(error)) : kDone;
}
