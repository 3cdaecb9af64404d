// The byte streams between the viewer and a browser: the document, auxiliary data, and the targets of links.
//
// A StreamNode is one such stream, and also a path of the file system EWHFileSys. Arriving data goes to the
// viewer's open files. The data up to the first gap also goes to a cache file, from which it can be read
// again. The file has no name, so it disappears even if the viewer crashes.
//
// The connection can end during any wait, so code must hold a reference to the node that it uses. A wait
// raises kErrorFileOperation if the data can no longer arrive, and kErrorNotThereYet while the browser waits
// for the answer to an event.
#pragma once

#include "plugins/web/link/link.h"
#include "support/files/file.h"

#include <list>
#include <utility>

namespace embedwin {

// The connection to the browser, which all nodes of a document share.
struct Channel {
    Channel(EWHLink* itsLink, EWHConnection itsConnection)
        : link(itsLink), connection(itsConnection), browser(EWHSenderFor(itsConnection)) {}

    EWHLink* const link;
    const EWHConnection connection;
    EWHBrowserStub browser;
    bool delivers = true; // false once the browser has closed the document, ended, or stopped the transfer
    // Whether the user's entries in the document's form may be newer than auxiliary data that arrives now,
    // such as an FDF file. This is so after the user has submitted the form; only the reply to it is then
    // newer. It is also so after a return to the document, because the user's earlier entries are then
    // restored.
    bool hasNewerData = false;
    // The number of events whose answers the browser is waiting for. The browser delivers no data meanwhile.
    int answering = 0;
    // The number of reads that are waiting for data. The browser's events can arrive during such a wait, but
    // their handlers must not draw the document then.
    int waiting = 0;
};

class StreamNode;
using NodePtr = std::shared_ptr<StreamNode>;

// An open file by which the viewer reads or writes the stream `node`.
struct NodeFile {
    NodePtr node;
    int16_t flags;
    int32_t position = 0;
    RTFile* pushFile = nullptr;
    std::list<RTAsyncRequest*> pendingReads = {};
};

class StreamNode {
public:
    enum State { kNew, kAskedFor, kArriving, kComplete, kFinished };

    // Creates a node, which exists at least until Free is called.
    static NodePtr New(std::shared_ptr<Channel> channel, std::string owner, std::string url);
    static NodePtr Of(RTPathName path); // null if the node was freed
    static std::vector<NodePtr> AllOf(const Channel* channel);
    ~StreamNode();
    void Free();

    RTPathName Path() const { return reinterpret_cast<RTPathName>(number_); }
    const std::string& Address() const { return source.empty() ? url : source; }
    bool HasAll() const { return state >= kComplete; }
    // Whether the stream can be opened as a document without waiting for its header.
    bool CanBeOpened() const;
    bool IsBroken() const { return broken_ || !channel->delivers; }
    // Returns false if the viewer is waiting for data, or for the browser to answer its request for the
    // stream.
    bool IsAtRest() const;
    bool IsUnused() const { return uses == 0 && files_.empty(); }
    int32_t Length() const { return total_; } // 0 or less if not known yet
    int32_t Flags(const NodeFile& file) const;

    // --- From the browser. All but End raise. ---
    void Begin(const EWHStreamInfo& stream);
    void Push(int32_t total, int32_t offset, std::string_view data);
    void End(bool isBroken);
    void TakeFile(const EWHFileInfo& file);

    // --- From the viewer. These raise. ---
    void Open(NodeFile* file);
    void Close(NodeFile* file);
    int32_t Read(int32_t position, void* buffer, int32_t count); // waits until the bytes have arrived
    void ReadLater(NodeFile* file, RTAsyncRequest* request);
    // Ends the pending reads that have all their data. If `stopped` is given, ends all reads of this file
    // instead, even those without their data.
    void EndReads(NodeFile* stopped = nullptr);
    void RequestRanges(NodeFile* file, std::span<const RTByteRange> ranges);
    void CancelRanges();
    void Write(std::string_view data);
    RTErrorCode Flush();
    void Yield();
    // Copies the node's data to a temporary file on the default file system, and returns its path. The file
    // is deleted with the node.
    RTPathName NamedCopy();

    const std::shared_ptr<Channel> channel;
    const std::string owner;
    std::string url;     // address of the data, or the path of a delivered file
    std::string source;  // URL of a file that the browser has delivered
    uint32_t stream = 0; // stream number on the link; 0 if there is none
    EWHMode mode = kEWHRead;
    State state = kNew;
    bool isAuxiliary = true;
    bool isElsewhere = false; // whether the data is on another server than the document
    int32_t uses = 0;         // number of references to the node's path

private:
    StreamNode(std::shared_ptr<Channel> channel, std::string owner, std::string url);

    template <class Condition> void AwaitUntil(Condition isMet);
    int32_t ReadCache(int32_t position, void* buffer, int32_t count);
    void Deliver(int32_t offset, std::string_view data);
    void PushFromCache(RTFile* file, RTByteRange range);

    const uintptr_t number_;
    std::vector<NodeFile*> files_;
    RTFilePtr cache_;
    RTPathPtr copy_;
    int32_t total_ = -1, highestEnd_ = 0, cachedEnd_ = 0, writtenEnd_ = 0;
    bool broken_ = false, hasAskedForRanges_ = false;
};

} // namespace embedwin
