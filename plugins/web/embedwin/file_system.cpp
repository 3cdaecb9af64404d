/*
 * Turns the viewer's file calls, which carry handles and paths, into calls on stream nodes, and
 * converts file specifications to such paths and back. Open and Close maintain the table of
 * handles, and reads, writes and position changes look their handle up through With, which returns
 * raised errors as codes. Paths need no table here, because StreamNode::Of finds the node from the
 * path itself. A specification reaches NewTarget through PathFromDIPath, and the resulting path
 * can be opened like any other or handed to the browser by Launch.
 */
#include "plugins/web/embedwin/file_system.h"

#include "docmodel/navigation/file_spec.h"
#include "objects/containers.h"
#include "platform/control/text/web_server.h"
#include "plugins/web/embedwin/document.h"
#include "plugins/web/support/memory.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/texts.h"
#include "plugins/web/support/urls.h"
#include "support/atom.h"

#include <map>

namespace embedwin {
namespace {

// --- Files -----------------------------------------------------------------------------

std::map<RTMDFile, std::shared_ptr<NodeFile>> openFiles;

// Calls `work` for an open file, and returns its error, or kErrorFileOperation if the file was closed or its
// node was freed.
template <class Work> RTErrorCode With(RTMDFile handle, Work work) {
    const auto found = openFiles.find(handle);
    if (found == openFiles.end() || !StreamNode::Of(found->second->node->Path())) return kErrorFileOperation;
    // This copy keeps the file and its node alive if `work` waits or runs a completion procedure
    // that closes the handle.
    const std::shared_ptr<NodeFile> file = found->second;
    return RTTry([&] { work(*file->node, *file); });
}

// The node stores only a raw pointer to the file, so the entry in `openFiles` must own it until
// Close. If the node refuses, no entry is made. Handles count up from 1.
RTErrorCode Open(RTPathName path, int16_t flags, RTMDFile* handle) {
    constexpr RTErrorCode kErrorDeadPath = 0x400A0012;
    static RTMDFile lastHandle = 0;
    const auto file = std::make_shared<NodeFile>(StreamNode::Of(path), flags);
    if (!file->node) return kErrorDeadPath;
    return RTTry([&] {
        file->node->Open(file.get());
        openFiles[*handle = ++lastHandle] = file;
    });
}

RTErrorCode Close(RTMDFile handle) {
    // The entry leaves the table first, because closing the node ends pending reads, and their
    // completion procedures may use the handle again. They then get kErrorFileOperation. `entry`
    // still owns the file until this function returns.
    const auto entry = openFiles.extract(handle);
    if (!entry) return kErrorFileOperation;
    NodeFile* file = entry.mapped().get();
    file->pushFile = nullptr;
    return RTTry([=] { file->node->Close(file); });
}

RTErrorCode Flush(RTMDFile handle) {
    // With reports only raised errors, but the node's Flush returns its error, so the result is
    // captured separately. The initial value stands if the handle is not open.
    RTErrorCode result = kErrorFileOperation;
    With(handle, [&](StreamNode& node, NodeFile&) { result = node.Flush(); });
    return result;
}

RTErrorCode SetPos(RTMDFile handle, int32_t position) {
    return With(handle, [=](StreamNode&, NodeFile& file) { file.position = position; });
}

RTErrorCode GetPos(RTMDFile handle, int32_t* position) {
    return With(handle, [=](StreamNode&, NodeFile& file) { *position = file.position; });
}

RTErrorCode GetEOF(RTMDFile handle, int32_t* length) {
    return With(handle, [=](StreamNode& node, NodeFile&) { *length = node.Length(); });
}

int32_t Read(void* buffer, int32_t itemSize, int32_t itemCount, RTMDFile handle, RTErrorCode* error) {
    int32_t done = 0;
    *error = With(handle, [&](StreamNode& node, NodeFile& file) {
        // If the node raises, neither `done` nor the position changes. Near the end the count is
        // short: at position 900 of 1000 bytes, a request for 200 yields 100 and moves the
        // position to 1000.
        file.position += done = node.Read(file.position, buffer, itemSize * itemCount);
    });
    return done;
}

// Data is appended after what the node has already written, and the file's position is neither
// used nor moved. An error gives 0, even if earlier pieces of the data reached the browser.
int32_t Write(const void* buffer, int32_t itemSize, int32_t itemCount, RTMDFile handle, RTErrorCode* error) {
    const std::string_view data(static_cast<const char*>(buffer), size_t(itemSize * itemCount));
    *error = With(handle, [=](StreamNode& node, NodeFile&) { node.Write(data); });
    return *error ? 0 : int32_t(data.size());
}

int32_t GetFlags(RTMDFile handle) {
    int32_t flags = 0;
    With(handle, [&](StreamNode& node, NodeFile& file) { flags = node.Flags(file); });
    return flags;
}

int32_t GetStatus(RTMDFile handle) {
    // Starts as true so that a closed handle or a freed node also counts as aborted.
    bool isBroken = true;
    With(handle, [&](StreamNode& node, NodeFile&) { isBroken = node.IsBroken(); });
    return isBroken ? kStatusAborted : 0;
}

// The node keeps the pointer to the request, which must therefore stay valid until its completion
// procedure is called. If an error is returned here, the request was not queued.
RTErrorCode ReadAsync(RTAsyncRequest* request) {
    return With(request->file, [=](StreamNode& node, NodeFile& file) {
        node.ReadLater(&file, request);
        Document::SetIdleWork(true); // idle work completes the request
    });
}

// Writes at once and calls the completion procedure before returning. A failure is reported in the
// request, not by the return value.
RTErrorCode WriteAsync(RTAsyncRequest* request) {
    request->done = Write(request->buffer, 1, request->count, request->file, &request->error);
    request->complete(request);
    return 0;
}

void StopIO(RTMDFile handle) {
    With(handle, [](StreamNode& node, NodeFile& file) { node.EndReads(&file); });
}

// Has no return value, so the error that With caught is raised again for the caller.
void Yield(RTMDFile handle) {
    if (const RTErrorCode error = With(handle, [](StreamNode& node, NodeFile&) { node.Yield(); }))
        Raise(error);
}

RTErrorCode RequestRanges(RTMDFile handle, RTFile* pushFile, const RTByteRange* ranges, int32_t count) {
    return With(handle, [=](StreamNode& node, NodeFile& file) {
        // Must be set before the request, because the node pushes the parts it has in its cache
        // during the call. Data that arrives later goes to the same file.
        file.pushFile = pushFile;
        node.RequestRanges(&file, {ranges, size_t(count)});
    });
}

void CancelRanges(RTMDFile handle) {
    With(handle, [](StreamNode& node, NodeFile&) { node.CancelRanges(); });
}

// --- Paths -----------------------------------------------------------------------------

RTPathName CopyPath(RTPathName path) {
    if (const NodePtr node = StreamNode::Of(path)) node->uses++;
    return path;
}

void ReleasePath(RTPathName path) {
    // Reaching 0 does not free the node here. It only lets IsUnused return true once no files are
    // open.
    if (const NodePtr node = StreamNode::Of(path); node && node->uses > 0) node->uses--;
}

// Equal numbers mean the same node. The path of a freed node is not even the same as itself.
RTBool IsSame(RTMDFile, RTPathName path, RTPathName other) { return path == other && StreamNode::Of(path); }

RTErrorCode GetName(RTPathName path, char* buffer, int32_t size) {
    const NodePtr node = StreamNode::Of(path);
    if (node) PlugSupStrCopy(buffer, node->Address(), size);
    return node ? 0 : kErrorFileOperation;
}

char* DIPathFromPath(RTPathName path, RTPathName relativeTo) {
    const NodePtr node = StreamNode::Of(path), base = StreamNode::Of(relativeTo);
    if (!node) return nullptr;
    return PlugSupStrDup(
        (base ? PlugSupRelativeURL(node->Address(), base->Address()) : node->Address()).c_str());
}

// The caller must release either result. Empty text means the base itself, with one more use
// counted, while other text makes a new node on each call, even for the same text.
RTPathName PathFromDIPath(const char* text, RTPathName relativeTo) {
    const NodePtr base = StreamNode::Of(relativeTo);
    if (!base) return nullptr;
    return text && *text ? NewTarget(text, base).release() : CopyPath(relativeTo);
}

// Waits until the node's data has been copied to a temporary file. That file belongs to the node,
// so the returned path is of use only while the node exists.
RTPathName PathForFileSys(RTPathName path, const RTFileSys* other) {
    const NodePtr node = StreamNode::Of(path);
    return node ? RTFileSysAcquireFileSysPath(nullptr, node->NamedCopy(), other) : nullptr;
}

const RTFileSys kFileSys = {
    .open = Open,
    .close = Close,
    .flush = Flush,
    .setPos = SetPos,
    .getPos = GetPos,
    .setEOF = [](RTMDFile, int32_t) -> RTErrorCode { return 0; },
    .getEOF = GetEOF,
    .read = Read,
    .write = Write,
    .remove = [](RTPathName) -> RTErrorCode { return 0; },
    .rename = [](RTMDFile*, RTPathName, RTPathName) { return kErrorFileOperation; },
    .isSame = IsSame,
    .getName = GetName,
    .getTempPath = [](RTPathName) -> RTPathName { return nullptr; },
    .copyPath = CopyPath,
    .diPathFromPath = DIPathFromPath,
    .pathFromDIPath = PathFromDIPath,
    .releasePath = ReleasePath,
    .getFileSysName = [] { return RTAtomFromString("EWHFileSys"); },
    .getFreeSpace = [](RTPathName) { return 0; },
    .getFlags = GetFlags,
    .readAsync = ReadAsync,
    .writeAsync = WriteAsync,
    .stopIO = StopIO,
    .yield = Yield,
    .requestRanges = RequestRanges,
    .getStatus = GetStatus,
    .pathForFileSys = PathForFileSys,
    .cancelRanges = CancelRanges,
};

// --- File specifications -----------------------------------------------------------------

PDFileSpec SpecFromPath(RTWord, PDDoc* doc, RTPathName path, RTPathName relativeTo) {
    const RTBlock<char> text(DIPathFromPath(path, relativeTo));
    if (!text) return LumNewNull();
    return LumNewString(PDDocGetLumDoc(doc), false, text.get(), int32_t(std::string_view(text.get()).size()));
}

RTPathName PathFromSpec(RTWord, RTPathName, PDFileSpec spec) {
    RTFile* file = PDDocGetFile(PDFileSpecGetDoc(spec));
    // The handler is also registered under the name URL, so the document may come from another
    // file system, whose paths are not node numbers.
    if (RTFileGetFileSys(file) != &kFileSys) return nullptr;
    std::string text(size_t(PDFileSpecGetDIPath(spec, nullptr, 0)), '\0');
    // The first call only measures. A text of 12 characters gets a string of 12, and the size
    // passed is 13 to include the final zero.
    PDFileSpecGetDIPath(spec, text.data(), int32_t(text.size() + 1));
    return PathFromDIPath(text.c_str(), RTPathPtr(RTFileAcquirePathName(file), {&kFileSys}).get());
}

// Makes a target only to resolve the address. The node is never opened here, so the browser gets
// the address and no stream is requested.
RTBool Launch(RTWord, PDDoc*, LumObj action) {
    const LumObj spec = LumDictGet(action, RTAtomFromString("F"));
    const RTPathPtr target(PDFileSpecIsValid(spec) ? PathFromSpec(0, nullptr, spec) : nullptr, {&kFileSys});
    const NodePtr node = StreamNode::Of(target.get());
    return node && node->channel->browser.ProcedureCall("opendoc", node->Address()) == 0;
}

} // namespace

const RTFileSys* EWHFileSys() { return &kFileSys; }

void RegisterFileSpecHandler() {
    static const PDFileSpecHandler handler = {
        .newFromPath = SpecFromPath, .acquirePath = PathFromSpec, .launch = Launch};
    PDRegisterFileSpecHandler(&kFileSys, &handler, 0);
    PDRegisterFileSpecHandlerByName(RTAtomFromString("URL"), &kFileSys, &handler, 0);
}

RTPathPtr NewTarget(const std::string& url, const NodePtr& relativeTo) {
    static int32_t count = 0;
    // The count gives each target its own owner name, such as EWHTarget1 and then EWHTarget2. An
    // address that cannot be resolved is used as it was given.
    const NodePtr node = StreamNode::New(relativeTo->channel, PlugSupFormat("%s%ld", {"EWHTarget", ++count}),
                                         PlugSupResolveURL(url, relativeTo->Address()).value_or(url));
    // Must be set before the path is opened, because StreamNode::Open checks it and refuses to
    // read from another server.
    node->isElsewhere = !platform::IsSameServer(relativeTo->Address(), node->Address());
    // A new node has no uses, so CopyPath counts the one that the returned pointer holds.
    return RTPathPtr(CopyPath(node->Path()), {&kFileSys});
}

} // namespace embedwin
