// Opens and closes documents, and counts the references to them.
#include "content/draw/draw.h"
#include "content/resources/doc_fonts.h"
#include "content/words/word_finder.h"
#include "docmodel/drawing/page_cache.h"
#include "docmodel/errors.h"
#include "docmodel/pages/page_nodes.h"
#include "docmodel/pages/page_tree.h"
#include "docmodel/records.h"
#include "docmodel/startup.h"
#include "objects/errors.h"
#include "objects/files/linearized.h"
#include "objects/storage/store.h"
#include "support/files/host_files.h"
#include "support/files/read_mode.h"

#include <algorithm>

// --- Closing --------------------------------------------------------------------------

static void Free(PDDoc* doc) {
    std::erase(PDGetGlobals()->documents, doc); // from now on, no purge procedure uses the document
    // What uses the document goes before what it uses: page contents and the word finder before
    // the fonts, the fonts before the LumDoc, and the LumDoc before the stream and the file that
    // it reads.
    PDPageCacheFlushDoc(doc);
    // Only the contents go here. The page objects stay in doc->pages until the document itself is
    // deleted.
    for (auto& page : doc->pages) PDPageDropContent(page.get());
    PDDrawForgetDocument(doc->serialNumber);
    PDWordFinderDestroyOwn(doc->wordFinder);
    PDDocFontUsageDestroy(doc->fonts);
    // An error raised here must not keep the steps below from closing the file and freeing the
    // rest.
    RTTryInCleanUp([=] { PDDocReleaseSecurity(doc); });
    LumDocDispose(doc->lumDoc);
    // Open also calls Free when reading has failed, perhaps before the stream was made.
    if (doc->stm) RTStmClose(doc->stm);
    // Set only by OpenPath after success. A file passed in by the caller stays open, even with
    // kDocRemoveFile.
    if (doc->ownsFile) (doc->flags & kDocRemoveFile ? RTFileCloseRemove : RTFileClose)(doc->file);
    PDLinearDispose(doc->loader);
    delete doc;
}

void PDDocRelease(PDDoc* doc) {
    if (!doc) return;
    // Must come before the count is touched, because `doc` may already have been deleted.
    PDDocValidate(doc);
    if (--doc->uses <= 0) Free(doc);
}

void PDDocClose(PDDoc* doc) { PDDocRelease(doc); }

// Frees the documents whatever their reference counts are, so pointers still held by callers
// become invalid. The loop ends because Free takes each document out of the list.
void PDDocCloseAll() {
    while (!PDGetGlobals()->documents.empty()) Free(PDGetGlobals()->documents.back());
}

// --- Opening ----------------------------------------------------------------------------

namespace {

// What the four opening functions pass on. At most one of the two callbacks is set, and clientData
// is meant for authorizeEx.
struct OpenRequest {
    PDAuthProc authorize;
    PDAuthProcEx authorizeEx;
    RTWord clientData;
    RTBool repair;
};

// The first amount is required before a document is created, the second after its catalog has been
// read.
constexpr uint32_t kMemoryToOpen = 120000, kMemoryWhenOpen = 50000;

// Sets at most one flag: 1.1 gives kDocOld, 1.2 none, 1.7 kDocNewerMinor and 2.0 kDocNewerMajor.
// Only the last case also takes permissions away.
void SetVersionFlags(PDDoc* doc) {
    int16_t major, minor;
    LumDocGetVersion(doc->lumDoc, &major, &minor);
    if (major > 1) {
        doc->flags |= kDocNewerMajor;
        PDDocRemovePermissions(doc, kMayChange | kMayAnnotate | 0x40);
    } else if (major == 1 && minor > 2) {
        doc->flags |= kDocNewerMinor;
    } else if (major < 1 || minor < 2) {
        doc->flags |= kDocOld;
    }
}

// Sets the number of pages. The file may state a wrong number, so this number is checked, and corrected if
// necessary. Usually, a file from a server is not checked, because its data may not have arrived yet.
void CountPages(PDDoc* doc) {
    const auto checkRoot = [=] {
        if (!LumObjIs(doc->pagesRoot, kLumDict)) Raise(kErrorNoPages);
    };
    // Gives a first number, from the loader's tables or the page tree, for the steps below to
    // check.
    PDDocGetNumPages(doc);
    if (!PDDocUseQuorvane(doc)) checkRoot(); // otherwise the root may not have arrived yet
    // If the cross-reference table was rebuilt, even a file from a server has arrived completely, because
    // rebuilding the table reads the whole file.
    if (!RTFileIsServed(doc->file) || LumDocWasRebuilt(doc->lumDoc)) {
        // The pages are listed only if the stated number proves wrong.
        if (!doc->pageIndex.IsPageCount(doc->pagesRoot, doc->pageCount))
            doc->pageCount = doc->pageIndex.ListPages(doc->pagesRoot);
    } else if (PDDocUseQuorvane(doc)) {
        // The root's Count replaces the number from the tables. If the root has not arrived yet,
        // that number stays; other errors end the opening.
        const RTErrorCode error = RTTry([=] {
            checkRoot();
            if (LumDictKnown(doc->pagesRoot, atom::Count)) doc->pageCount = PDCountOf(doc->pagesRoot);
        });
        if (error && error != kErrorNotThereYet) Raise(error);
    }
    // The limits are tested last, so that they apply to the corrected number.
    if (doc->pageCount <= 0) Raise(kErrorNoPages);
    if (doc->pageCount > kMaxPages) Raise(kErrorTooManyPages);
}

// Reports a damaged object. The document can still be used.
void ReportDamage(LumDoc* lumDoc, int32_t number, RTErrorCode error) {
    PDDoc* doc = PDDocOf(lumDoc);
    // Only the first damaged object gets into the list, with its number as the message.
    if (PDDocReportOnce(doc, kProblemObject))
        PDDocAddError(doc, error == kErrorTooManyElements ? kErrorLongList : kErrorDamagedObject,
                      std::to_string(number).c_str());
}

void Read(PDDoc* doc, const OpenRequest& request) {
    const bool isSlow = RTFileIsServed(doc->file);
    const uint16_t bufferSize = isSlow ? 1024 : 4096;
    doc->lumDoc = LumNewDoc(isSlow);
    // The LumDoc must know its document before LumDocOpen, because ReportDamage gets only the
    // LumDoc and finds the document through it.
    LumDocSetClientDoc(doc->lumDoc, doc);
    LumDocSetDamageProc(doc->lumDoc, ReportDamage);
    doc->fonts = PDDocFontUsageNew(doc, doc->lumDoc);
    PDDocServeFonts(doc);
    doc->wordFinder =
        PDDocCreateWordFinder(doc, nullptr, nullptr, nullptr, 0, kFinderSorts | kFinderContentOrder, 0);
    doc->stm = RTFileStmRdOpen(doc->file, bufferSize);

    // A served file is not tested, because its data may still be arriving.
    if (!isSlow && RTFileGetEOF(doc->file) == 0) Raise(kSyntaxNoHeader); // the file is empty
    int32_t xref = 0, lazy = 0;
    if (PDLinearOpen(&doc->loader, doc->file, bufferSize, &xref, &lazy)) doc->flags |= kDocLinearized;
    LumDocOpen(doc->lumDoc, doc->stm, nullptr, request.repair, xref, lazy);
    if (PDDocUseQuorvane(doc)) PDLinearSetLumDoc(doc->loader, doc->lumDoc);

    doc->catalog = LumDocGetRoot(doc->lumDoc);
    if (!LumObjIs(doc->catalog, kLumDict)) Raise(kErrorNoCatalog);
    doc->pagesRoot = LumDictGet(doc->catalog, atom::Pages);
    doc->outlines = LumDictGet(doc->catalog, atom::Outlines);
    if (RTMemAvail() < kMemoryWhenOpen) Raise(kErrorOutOfMemory);

    PDDocInitSecurity(doc, request.authorize, request.authorizeEx, request.clientData);
    SetVersionFlags(doc);
    CountPages(doc);
    // This makes the document dirty, so the next PDDocUseQuorvane disposes of the loader.
    if (LumDocWasRebuilt(doc->lumDoc)) PDDocSetFlags(doc, kDocChanged);
}

PDDoc* Open(RTFile* file, const OpenRequest& request) {
    if (RTMemAvail() < kMemoryToOpen) PDFreeMemory(kMemoryToOpen + 100);
    if (RTMemAvail() < kMemoryToOpen) Raise(kErrorLittleMemory);
    // Applies until this function returns. For a served file, missing data raises
    // kErrorNotThereYet, which CountPages relies on; for other files, reading waits.
    const RTReadMode mode(file, RTFileIsServed(file) ? RTReadMode::RaiseNotThereYet : RTReadMode::Wait);
    auto* doc = new PDDoc;
    // The document must be in the list before it is read, because Read calls functions that
    // validate it. Until `opened` is set, PDDocAlreadyOpen does not hand it out, for example to
    // code called during authorization.
    PDGetGlobals()->documents.push_back(doc);
    doc->file = file;
    doc->serialNumber = ++PDGetGlobals()->lastSerialNumber;
    const RTErrorCode error = RTTry([&] { Read(doc, request); });
    doc->opened = !error;
    if (!error) return doc;
    // Must be found out before Free, which disposes of the LumDoc.
    const bool isEncrypted = doc->lumDoc && !LumObjIsNull(LumDocGetEncryptDict(doc->lumDoc));
    Free(doc);
    if (error == kErrorNoXrefTable) Raise(isEncrypted ? kErrorEncryptionVersion : kErrorXrefStreams);
    Raise(error == kErrorDamaged ? kErrorDamagedFile : error);
}

PDDoc* OpenPath(RTPathName path, const RTFileSys* fileSys, const OpenRequest& request) {
    if (!fileSys) fileSys = RTGetDefaultFileSys();
    // An open document is shared as it is: the callback and `repair` of the new request are not
    // used.
    if (PDDoc* doc = PDDocAlreadyOpen(path, fileSys)) {
        doc->uses++;
        return doc;
    }
    RTFilePtr file(RTFileOpen(fileSys, path, kFileRead));
    // If this raises an error, the guard closes the file. Only after success does the document
    // take it over.
    PDDoc* doc = Open(file.get(), request);
    file.release();
    doc->ownsFile = true;
    return doc;
}

PDDoc* OpenFile(RTFile* file, const OpenRequest& request) {
    const RTFileSys* fileSys = RTFileGetFileSys(file);
    const RTPathPtr path(RTFileAcquirePathName(file), {fileSys});
    PDDoc* doc = PDDocAlreadyOpen(path.get(), fileSys);
    if (!doc) return Open(file, request);
    // The document goes on using its own file, so the caller may close the one passed in here.
    doc->uses++;
    return doc;
}

} // namespace

PDDoc* PDDocOpen(RTPathName path, const RTFileSys* fileSys, PDAuthProc authorize, RTBool repair) {
    return OpenPath(path, fileSys, {authorize, nullptr, 0, repair});
}
PDDoc* PDDocOpenEx(RTPathName path, const RTFileSys* fileSys, PDAuthProcEx authorize, RTWord clientData,
                   RTBool repair) {
    return OpenPath(path, fileSys, {nullptr, authorize, clientData, repair});
}
PDDoc* PDDocOpenFromRTFile(RTFile* file, PDAuthProc authorize, RTBool repair) {
    return OpenFile(file, {authorize, nullptr, 0, repair});
}
PDDoc* PDDocOpenFromRTFileEx(RTFile* file, PDAuthProcEx authorize, RTWord clientData, RTBool repair) {
    return OpenFile(file, {nullptr, authorize, clientData, repair});
}

// --- Open documents ------------------------------------------------------------------------

PDDoc* PDDocAlreadyOpen(RTPathName path, const RTFileSys* fileSys) {
    for (PDDoc* doc : PDGetGlobals()->documents) {
        // Documents that are hidden or still being read are passed over. So is one whose file has
        // changed, which lets the caller open the new contents as a separate document.
        if (doc->opened && RTFileIsSame(doc->file, path, fileSys) && !RTFileHasChanged(doc->file)) return doc;
    }
    return nullptr;
}

// The document stays in the list and remains valid for those who hold it; only the search by file
// no longer finds it.
void PDDocHide(PDDoc* doc) { doc->opened = false; }

void PDDocValidate(PDDoc* doc) {
    // Only compares addresses and never looks into `doc`, so it can also be asked about a document
    // that has been closed.
    if (std::ranges::find(PDGetGlobals()->documents, doc) == PDGetGlobals()->documents.end())
        Raise(kErrorBadParameter);
}

void PDDocAcquire(PDDoc* doc) {
    PDDocValidate(doc);
    doc->uses++;
}

void PDEnumDocs(PDDocEnumProc procedure, RTWord clientData) {
    // Go through a copy of the list, because `procedure` may close documents.
    const std::vector<PDDoc*> documents = PDGetGlobals()->documents;
    for (PDDoc* doc : documents) {
        const std::vector<PDDoc*>& open = PDGetGlobals()->documents;
        // The current list is searched before each call, since an earlier call may have closed
        // this document. Documents opened meanwhile are not visited.
        if (std::ranges::find(open, doc) != open.end() && !procedure(doc, clientData)) return;
    }
}
