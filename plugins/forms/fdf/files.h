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

// Anybody can make a file for a form, so such data brings only values that the user sees. What the form's own
// server sends, or its document imports, can also change how fields look.
enum class FDFSender { Anybody, FormsOwner };
// Returns as FormsImportFDF does. With `keepsEntries`, fields stay as they are if the user has entered them.
bool ImportFDF(PDDoc* doc, LumDoc* fdf, FDFSender sender, bool keepsEntries = false);

FDFPtr ExportEntries(PDDoc* doc); // for its return: also what is never sent, but no passwords

RTFilePtr FormsSaveFDF(FDFPtr fdf, RTPathName path); // returns the file, still open
RTFilePtr CreateFile(RTPathName path);               // raises kErrorCannotCreate

// A new file that only this user can read. Its name is deleted with this object; where the file is open, it
// can still be used. What the user has entered has a name only while it is written, so that a crash leaves
// none of it on the disk.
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

inline std::string WithoutFragment(const std::string& url) { return url.substr(0, url.find('#')); }

std::string DocID(PDDoc* doc, int32_t which);
bool FormsDocIDMatches(PDDoc* doc, LumObj identifiers); // true unless they are an array that differs

} // namespace forms
