/*
 * Opens, recognizes, writes and identifies FDF files, on top of the same document library that
 * handles PDF files. What marks a file as FDF is one header string, which is compared when a file
 * is tested, expected when it is opened and written when it is saved. Data from memory takes a
 * detour through a temporary file, so that it is opened in the same way as a file. The rest turns
 * paths, file specifications and identifiers into text that can be compared or shown.
 */
#include "plugins/forms/fdf/files.h"

#include "docmodel/navigation/file_spec.h"
#include "objects/files/save.h"
#include "plugins/forms/base/entries.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/base/views.h"
#include "support/memory.h"
#include "viewer/base/alerts.h"

namespace forms {

// Also passed to the library through data(), which works because a string literal ends with a zero
// byte.
constexpr std::string_view kHeader = "%FDF-1.2";

void FormsRegisterFDFErrors() {
    constexpr int kStringInvalid = 78, kStringExportFailed = 80, kStringCannotOpenURL = 81;
    const auto add = [](int id) { return RTRegisterErrorString(kSeverityError, LoadText(id).c_str()); };
    gFDFErrors = {add(kStringInvalid), add(kStringExportFailed), add(kStringCannotOpenURL),
                  add(kStringRequiredFieldEmpty)};
}

RTErrorCode FormsReportFDFError(RTErrorCode error) {
    if (error != kSyntaxNoHeader) return error;
    std::string text = ErrorText(error);
    // The longer text must come first. "not a PDF file" becomes "not an FDF file", but if "PDF"
    // were replaced first, the result would be "a FDF". Each pair replaces one occurrence at most.
    for (const auto& [old, fitting] :
         {std::pair<std::string_view, const char*>{"a PDF", "an FDF"}, {"PDF", "FDF"}}) {
        if (const size_t place = text.find(old); place != text.npos) text.replace(place, old.size(), fitting);
    }
    UIAlertNote(text.c_str());
    return 0;
}

bool FormsIsFDFFile(RTPathName path) {
    // The zero bytes cannot equal the header, so a file that cannot be opened or is empty gives
    // false, not an error.
    std::string start(kHeader.size(), 0);
    RTIgnoreErrors([&] {
        const RTFilePtr file(RTFileOpen(nullptr, path, kFileRead));
        RTFileRead(file.get(), start.data(), int32_t(start.size()));
    });
    return start == kHeader;
}

FDFPtr OpenFDF(RTPathName path) {
    const LumDocOpenParams params = {.flags = kLumOpenRepair, .path = path, .header = kHeader.data()};
    return FDFPtr(LumDocOpenWithParams(&params));
}

FDFPtr OpenFDFData(const void* data, int32_t length) {
    const TemporaryFile file;
    // The file handle is a temporary object that closes at the end of this condition, so the data
    // is written out before OpenFDF opens the path.
    if (RTFileWrite(CreateFile(file.Path()).get(), data, length) != length) Raise(kErrorShortWrite);
    return OpenFDF(file.Path());
}

LumObj FDFDict(LumDoc* fdf) {
    const LumObj dict = Entry(LumDocGetRoot(fdf), names::FDF);
    if (!IsDict(dict)) Raise(gFDFErrors.invalid);
    return dict;
}

RTFilePtr CreateFile(RTPathName path) {
    RTFile* file = nullptr;
    if (RTFileSysOpenFile(nullptr, path, kFileRead | kFileWrite | kFileCreate, &file))
        Raise(kErrorCannotCreate);
    return RTFilePtr(file);
}

// Takes over `fdf`, which is therefore closed on return, while the file remains open for the
// caller.
RTFilePtr FormsSaveFDF(FDFPtr fdf, RTPathName path) {
    RTFilePtr file = CreateFile(path);
    const LumDocSaveParams params = {.header = kHeader.data()};
    LumDocSaveToFile(fdf.get(), file.get(), kSaveFull, &params);
    return file;
}

TemporaryFile::TemporaryFile() : path_(RTGetDefaultFileSys()->getTempPath(nullptr)) {
    if (!path_) Raise(kErrorCannotCreate);
}

TemporaryFile::~TemporaryFile() {
    if (path_) RTFileSysRemove(nullptr, path_.get());
}

void CopyRest(RTFile* from, RTFile* to) {
    char buffer[16384];
    // Starts at the current position of `from`. With 40000 bytes left, the reads give 16384, 16384
    // and 7232 bytes, and then 0 ends the loop.
    while (const int32_t count = RTFileRead(from, buffer, sizeof buffer)) {
        if (RTFileWrite(to, buffer, count) != count) Raise(kErrorShortWrite);
    }
}

bool IsDefaultFileSys(const RTFileSys* fileSys) { return !fileSys || fileSys == RTGetDefaultFileSys(); }

RTPathPtr PathOfDoc(PDDoc* doc) {
    RTFile* file = PDDocGetFile(doc);
    return file ? RTPathPtr(RTFileAcquirePathName(file), {RTFileGetFileSys(file)}) : nullptr;
}

std::string PathText(const RTPathPtr& path, RTPathName relativeTo) {
    if (!path) return {};
    const RTBlock<char> text(RTFileSysDIPathFromPath(path.get_deleter().fileSys, path.get(), relativeTo));
    return text ? text.get() : "";
}

RTPathPtr ResolveFileSpec(PDDoc* doc, LumObj spec) {
    if (!PDFileSpecIsValid(spec)) return nullptr;
    // A relative specification is resolved against the document's own path, which lives until the
    // end of this statement.
    return RTPathPtr(PDFileSpecAcquireRTPath(spec, PathOfDoc(doc).get()), {PDFileSpecGetFileSys(spec)});
}

std::string FormsFileSpecText(LumObj spec, bool whole) {
    const std::string text = StringBytes(IsDict(spec) ? Entry(spec, names::F) : spec).c_str();
    // In "/C/FORMS/A.PDF" the last slash is at 8, so the result starts at 9: "A.PDF". Without a
    // slash, npos + 1 wraps around to 0, and the whole text remains.
    return whole ? text : text.substr(text.rfind('/') + 1);
}

std::string DocID(PDDoc* doc, int32_t which) {
    // The first call has no buffer and only asks for the length. The second one fills the string.
    std::string bytes(size_t(PDDocGetID(doc, which, nullptr, 0)), 0);
    if (!bytes.empty()) PDDocGetID(doc, which, bytes.data(), int32_t(bytes.size()));
    return bytes;
}

bool FormsDocIDMatches(PDDoc* doc, LumObj identifiers) {
    for (int32_t which = 0; which < 2 && IsArray(identifiers); which++) {
        const std::string own = DocID(doc, which), wanted = StringBytes(LumArrayGet(identifiers, which));
        if (!own.starts_with(wanted) && !wanted.starts_with(own)) return false;
    }
    return true;
}

} // namespace forms
