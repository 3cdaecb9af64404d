// FDF files, which contain the values of a form's fields without the document, in the syntax of PDF.
//
//     %FDF-1.2
//     1 0 obj << /FDF << /Fields [ << /T (address) /Kids [ << /T (city) /V (Ulm) >> ] >> ]
//                        /F (form.pdf) /ID [ <...> <...> ] >> >> endobj
//     trailer << /Root 1 0 R >>
//
// Paths belong to the default file system, unless another one comes with them.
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

// If `error` is kSyntaxNoHeader, tells the user that the file is no FDF file, and returns 0. The usual
// message for this error would speak of a PDF file, because FDF files are opened by the same code. Returns
// any other error unchanged.
RTErrorCode FormsReportFDFError(RTErrorCode error);

struct FDFCloser {
    void operator()(LumDoc* fdf) const {
        RTTryInCleanUp([=] { LumDocClose(fdf); });
    }
};
using FDFPtr = std::unique_ptr<LumDoc, FDFCloser>;

bool FormsIsFDFFile(RTPathName path);
FDFPtr OpenFDF(RTPathName path);
FDFPtr OpenFDFData(const void* data, int32_t length); // copies the data
LumObj FDFDict(LumDoc* fdf);                          // raises gFDFErrors.invalid if there is none

// Who has sent the data for a form. `FormsOwner` stands for data that comes from the form's own server, or
// that the form or the user imports. Such data can change the values of all fields, and also their flags,
// options and appearances. Data from `Anybody` can change only values that the user sees, so that the form
// does not send hidden values.
enum class FDFSender { Anybody, FormsOwner };
// Sets the fields of a document to the values in `fdf`. Returns false if the import has changed other things
// than values, such as flags or appearances. `keepsEntries` protects what the user has entered since the form
// was last sent.
bool ImportFDF(PDDoc* doc, LumDoc* fdf, FDFSender sender, bool keepsEntries = false);

// Exports the values of a form, to restore them when the browser returns to it. Includes fields that are
// never sent to a server, but no passwords.
FDFPtr ExportEntries(PDDoc* doc);

RTFilePtr FormsSaveFDF(FDFPtr fdf, RTPathName path); // returns the file, still open
RTFilePtr CreateFile(RTPathName path);               // raises kErrorCannotCreate

// The path of a new temporary file that only this user can read. The destructor deletes the file, but a file
// that is still open remains usable until it is closed. So the caller can open the file, and then destroy
// this object at once. After that, the file does not stay on the disk even if the program crashes.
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

bool IsDefaultFileSys(const RTFileSys* fileSys); // also true for null
// Returns the path of a document's file, or null if the document has no file. The file system of this path is
// in the result's `get_deleter().fileSys`.
RTPathPtr PathOfDoc(PDDoc* doc);
// Returns a path as documents contain it, with slashes, such as "/C/FORMS/A.PDF". For a document from the
// web, this is its address. If `relativeTo` is the path of another file on the same drive, the result is
// relative to that file.
std::string PathText(const RTPathPtr& path, RTPathName relativeTo = nullptr);

// Returns the path to which the file specification `spec` in a document refers, or null if there is none. The
// file system of this path is in the result's `get_deleter().fileSys`.
RTPathPtr ResolveFileSpec(PDDoc* doc, LumObj spec);
// Returns the file name in a file specification. If `whole` is false, omits all up to the last slash.
std::string FormsFileSpecText(LumObj spec, bool whole);

inline std::string WithoutFragment(const std::string& url) { return url.substr(0, url.find('#')); }

std::string DocID(PDDoc* doc, int32_t which);
// Whether the two file identifiers in the array `identifiers` match those of the document. Two identifiers
// match if one of them begins with the other. So a missing identifier matches any other. Also returns true if
// `identifiers` is not an array.
bool FormsDocIDMatches(PDDoc* doc, LumObj identifiers);

} // namespace forms
