// The byte streams between the viewer and a browser: the document, auxiliary data, and what links lead to.
//
// A node is a path of EWHFileSys. What arrives for it goes into the viewer's files that are open on it, and
// as far as it has no gap into a cache file, from which it can be read again. The cache is an unnamed file,
// so nothing is left behind, however the viewer ends.
//
// The connection can end in the middle of any wait. So code that works on a node holds a reference to it,
// and a wait ends with kErrorFileOperation if the data can no longer arrive.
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
    bool delivers = true;      // until the browser closes the document, stops its transfer or goes
    bool hasNewerData = false; // than its address names: it has been sent, or the reader has returned to it
    int answering = 0; // events that the browser waits for the answer to, and delivers nothing meanwhile
    int waiting = 0;   // reads that the browser's events come in the middle of
};

class StreamNode;
using NodePtr = std::shared_ptr<StreamNode>;

// A file of the viewer that is open on a node.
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

    // It lives at least until Free.
    static NodePtr New(std::shared_ptr<Channel> channel, std::string owner, std::string url);
    static NodePtr Of(RTPathName path); // null if it is not live
    static std::vector<NodePtr> AllOf(const Channel* channel);
    ~StreamNode();
    void Free();

    RTPathName Path() const { return reinterpret_cast<RTPathName>(number_); }
    const std::string& Address() const { return source.empty() ? url : source; }
    bool HasAll() const { return state >= kComplete; }
    bool CanBeOpened() const; // as a document, without waiting for its header
    bool IsBroken() const { return broken_ || !channel->delivers; }
    bool IsAtRest() const; // no read waits; data may still arrive, or be sent only when they are needed
    bool IsUnused() const { return uses == 0 && files_.empty(); }
    int32_t Length() const { return total_; } // 0 or less: not known yet
    int32_t Flags(const NodeFile& file) const;

    // --- From the browser. All but End raise. ---
    void Begin(const EWHStreamInfo& stream);
    void Push(int32_t total, int32_t offset, std::string_view data);
    void End(bool isBroken);
    void TakeFile(const EWHFileInfo& file);

    // --- From the viewer. These raise. ---
    void Open(NodeFile* file);
    void Close(NodeFile* file);
    int32_t Read(int32_t position, void* buffer, int32_t count); // waits for the bytes
    void ReadLater(NodeFile* file, RTAsyncRequest* request);
    void CompleteReads(NodeFile* only = nullptr); // those that have their bytes; of one file, all
    void RequestRanges(NodeFile* file, std::span<const RTByteRange> ranges);
    void CancelRanges();
    void Write(std::string_view data);
    RTErrorCode Flush();
    void Yield();
    RTPathName NamedCopy(); // of all its data, on the default file system; it goes with the node

    const std::shared_ptr<Channel> channel;
    const std::string owner;
    std::string url;     // of a delivered file: its path
    std::string source;  // of a delivered file: the URL
    uint32_t stream = 0; // its number on the link; 0 if none
    EWHMode mode = kEWHRead;
    State state = kNew;
    bool isAuxiliary = true;
    bool isElsewhere = false; // on another server than the document that names it
    int32_t uses = 0;         // of its path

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
