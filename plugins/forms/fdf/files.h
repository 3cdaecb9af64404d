// FDF files: the values of a form's fields, apart from their document. They have the syntax of PDF.
//
//     %FDF-1.2
//     1 0 obj << /FDF << /Fields [ << /T (address) /Kids [ << /T (city) /V (Ulm) >> ] >> ]
//                        /F (form.pdf) /ID [ <...> <...> ] >> >> endobj
//     trailer << /Root 1 0 R >>
//
// Paths are those of the default file system unless another is named.
#pragma once

#include "objects/document.h"
#include "support/files/file.h"

#include <memory>
#include <string>

struct PDDoc;

namespace forms {

struct FDFErrors {
    RTErrorCode invalid, exportFailed, cannotOpenURL, requiredFieldEmpty;
};
inline FDFErrors gFDFErrors;
void FormsRegisterFDFErrors();
inline constexpr int kStringRequiredFieldEmpty = 86;
inline constexpr RTErrorCode kErrorCannotCreate = 0x400A0012;

// Shows the error of a wrong header, in words that fit FDF, and returns 0. Returns any other as it is.
RTErrorCode FormsReportFDFError(RTErrorCode error);

struct FDFCloser {
    void operator()(LumDoc* fdf) const {
        RTTryInCleanUp([=] { LumDocClose(fdf); });
    }
};
using FDFPtr = std::unique_ptr<LumDoc, FDFCloser>;

bool FormsIsFDFFile(RTPathName path);
FDFPtr OpenFDF(RTPathName path);
FDFPtr OpenFDFData(const void* data, int32_t length); // keeps a copy
LumObj FDFDict(LumDoc* fdf);                          // raises gFDFErrors.invalid

// Anybody can make a file for a form of the web. Such data brings values that the user sees. Only what the
// form's own server or document imports can change how its fields look and behave.
enum class FDFSender { Anybody, FormsOwner };
// Returns as FormsImportFDF does.
bool ImportFDF(PDDoc* doc, LumDoc* fdf, FDFSender sender);
RTFilePtr FormsSaveFDF(FDFPtr fdf, RTPathName path); // returns the file, still open
RTFilePtr CreateFile(RTPathName path);               // raises kErrorCannotCreate

// A new file that only this user can read. Its name is deleted with this object, but the file can still be
// used where it is open. Entries of the user keep their names for that moment only, so that they don't stay
// on the disk after a crash.
class TemporaryFile {
public:
    TemporaryFile(); // raises kErrorCannotCreate
    ~TemporaryFile();
    TemporaryFile(const TemporaryFile&) = delete;

    RTPathName Path() const { return path_.get(); }

private:
    RTPathPtr path_;
};
void CopyRest(RTFile* from, RTFile* to);

// --- The form that the data belongs to -----------------------------------------------------------

bool IsDefaultFileSys(const RTFileSys* fileSys); // also for null
RTPathPtr PathOfDoc(PDDoc* doc);                 // its deleter has the file system
std::string PathText(const RTPathPtr& path, RTPathName relativeTo = nullptr); // as documents write paths

// The file that a specification in a document names, with its file system; null if there is none.
RTPathPtr ResolveFileSpec(PDDoc* doc, LumObj spec);
std::string FormsFileSpecText(LumObj spec, bool whole); // or only what follows its last slash

std::string DocID(PDDoc* doc, int32_t which);
bool FormsDocIDMatches(PDDoc* doc, LumObj identifiers); // true unless they are an array that differs

} // namespace forms
