// Collects the data for the dialogs about a document and its security.
#include "viewer/doc/info/doc_info.h"

#include "docmodel/dates.h"
#include "docmodel/navigation/articles.h"
#include "docmodel/security/security.h"
#include "docmodel/text/host_encoding.h"
#include "support/atom.h"
#include "support/memory.h"
#include "support/util.h"
#include "viewer/annots/articles.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/doc/lifetime.h"

#include <algorithm>
#include <utility>

using namespace viewer;

namespace {

// Gathers the texts, dates, sizes and permissions that the dialogs about a document, its security
// and its articles show, and passes them on in records. Entries of the information dictionary go
// through InfoText, which converts and shortens them, and then get a substitute if they are empty.
// The records hold pointers to data owned by the calling function, so that data must last until
// the dialog has returned. The limit here applies to each entry, in bytes.
constexpr int32_t kLongestText = 254;

std::string UIDocGetInfoString(PDDoc* pdDoc, const char* key, const std::string& missing = {}) {
    const std::string text = InfoText(pdDoc, key, kLongestText);
    return text.empty() ? missing : text;
}

// A missing entry and one that is not a date both give `missing`. If the date is valid but cannot
// be written in the local form, the original text is shown.
std::string UIDocGetInfoDate(PDDoc* pdDoc, const char* key, const std::string& missing) {
    const std::string text = UIDocGetInfoString(pdDoc, key);
    PDTimeRec date = {};
    if (text.empty() || !PDStringToTimeRec(text.c_str(), &date)) return missing;
    const RTBlock<char> local(UISysAllocTimeStringFromTimeRec(&date));
    return local ? std::string(local.get()).substr(0, kLongestText) : text;
}

} // namespace

std::string viewer::InfoText(PDDoc* pdDoc, const char* key, int32_t most) {
    // For 254 bytes of result this makes 2 * 254 + 3 = 511 bytes.
    std::string raw(size_t(2 * most + 3), '\0'); // enough for UTF-16 with a byte order mark and a terminator
    const int32_t rawLength = PDDocGetInfo(pdDoc, key, raw.data(), int32_t(raw.size()));
    if (rawLength <= 0) return {};
    // The length is limited to that of the buffer, so that a larger reported length cannot add
    // bytes that were not read.
    raw.resize(std::min(raw.size(), size_t(rawLength)));
    // Going through c_str() ends the text at the first null byte.
    return PDTextToHost(raw, size_t(most)).c_str();
}

void UIDocDoDocInfo(UIDoc* doc) {
    PDDoc* pdDoc = doc->pdDoc;
    RTFile* file = PDDocGetFile(pdDoc);
    const RTPathPtr path(RTFileAcquirePathName(file), {RTFileGetFileSys(file)});
    const uint32_t flags = PDDocGetFlags(pdDoc);
    const std::string unknown = Text(kTextUnknown);
    const std::string title = UIDocGetInfoString(pdDoc, "Title");
    const std::string subject = UIDocGetInfoString(pdDoc, "Subject");
    const std::string author = UIDocGetInfoString(pdDoc, "Author");
    const std::string keywords = UIDocGetInfoString(pdDoc, "Keywords");
    const std::string creator = UIDocGetInfoString(pdDoc, "Creator", unknown);
    const std::string producer = UIDocGetInfoString(pdDoc, "Producer", unknown);
    const std::string created = UIDocGetInfoDate(pdDoc, "CreationDate", unknown);
    // Without a usable modification date, the creation date is shown, which may itself be
    // "Unknown".
    const std::string modified = UIDocGetInfoDate(pdDoc, "ModDate", created);
    // The record only points to the strings above, so they must stay unchanged while the dialog is
    // open. The size is given as 0 for a file that is marked for removal.
    UIDocInfoRecord record = {
        .path = path.get(),
        .title = title.c_str(),
        .subject = subject.c_str(),
        .author = author.c_str(),
        .keywords = keywords.c_str(),
        .creator = creator.c_str(),
        .producer = producer.c_str(),
        .creationDate = created.c_str(),
        .modDate = modified.c_str(),
        .fileSize = flags & kDocRemoveFile ? 0 : RTFileGetEOF(file),
        .optimized = RTBool(flags & kDocLinearized),
    };
    // The document can be closed while the dialog is open. `watch` is therefore tested after the
    // dialog returns and before `doc` is used again.
    const DocWatch watch(doc);
    if (UIDlgGetDocInfo(doc, &record) == kDialogOK && watch) UIDocRefreshName(doc);
}

int16_t UIDocDoSecurityInfo(UIDoc* doc) {
    const RTAtom handler = PDDocGetNewCryptHandler(doc->pdDoc);
    // Without a security handler nothing is restricted, so all four permissions are shown as
    // granted.
    int32_t permissions = kMayPrint | kMayChange | kMayCopy | kMayAnnotate;
    if (handler != kNoAtom) PDDocGetNewSecurityInfo(doc->pdDoc, &permissions);
    return UIDlgSecurityInfo(doc, uint32_t(permissions), RTAtomGetString(handler));
}

void UIDocDoThreadProperties(UIDoc* doc, LumObj thread) {
    UIThreadPropsRec record = {};
    // This is set up before the record is filled, so that the fields are also released if a later
    // step fails.
    const AtExit dispose([&] { UIDlgDisposeThreadPropFields(&record); });
    UIDlgFillThreadPropsFromThread(&record, thread);
    // The new title is copied before the old one is freed, so the record never holds a freed
    // pointer. The copy then belongs to the record and is released with its other fields.
    const std::string title = TitleOfThread(thread, PDDocGetThreadIndex(doc->pdDoc, thread));
    // The dialog shows the same title as the list of articles.
    RTfree(std::exchange(record.title, RTSureAllocstrcpy(title.c_str())));
    UIDlgThreadProps(doc, &record);
}
