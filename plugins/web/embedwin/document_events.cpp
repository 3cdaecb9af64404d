// Handles the events of a browser. If a handler raises an error, the browser is told so.
#include "plugins/web/embedwin/document.h"

#include "docmodel/security/security.h"
#include "objects/errors.h"
#include "platform/windows/message.h"
#include "plugins/web/embedwin/file_system.h"
#include "plugins/web/embedwin/view_def_bytes.h"
#include "viewer/page/page_view.h"

#include <algorithm>

namespace embedwin {

int32_t Document::SetWindow(const RECTL& rect) {
    rect_ = rect;
    WorkSoon();
    return 0;
}

// Handles the browser's request to close the document. Aborts waiting reads, because the document can't be
// closed while it is being read.
int32_t Document::Closing() {
    isLeaving_ = browserWaitsForClose_ = true;
    channel_->delivers = false;
    WorkSoon();
    return 0;
}

// --- Streams -----------------------------------------------------------------------------

template <class Test> NodePtr Document::FindNode(Test test) const {
    const std::vector<NodePtr> nodes = StreamNode::AllOf(channel_.get());
    const auto found = std::ranges::find_if(nodes, [&](const NodePtr& node) { return test(*node); });
    return found == nodes.end() ? nullptr : *found;
}

NodePtr Document::NodeOfStream(uint32_t stream) const {
    return FindNode([=](const StreamNode& node) { return stream && node.stream == stream; });
}

void Document::BecomeMain(const NodePtr& node) {
    node->isAuxiliary = false;
    file_.reset(RTFileOpen(EWHFileSys(), node->Path(), kFileRead));
    main_ = node;
    // TakeView also removes the fragment from the address. So a form has the same address each time it is
    // opened, and gets back what the user has entered earlier.
    if (const auto view = TakeView(node->source.empty() ? &node->url : &node->source)) view_ = view;
    WorkSoon();
}

int32_t Document::OpenStream(const EWHStreamInfo& stream) {
    const bool isMain = stream.owner == kEWHDocumentOwner;
    if (!channel_->delivers || (isMain && main_)) return kEWHFailed;
    NodePtr node = FindNode([&](const StreamNode& other) {
        return other.owner == stream.owner && other.url == stream.url && other.state != StreamNode::kFinished;
    });
    if (node && node->state != StreamNode::kAskedFor) return kEWHFailed;
    if (!node) node = StreamNode::New(channel_, stream.owner, stream.url);
    const RTErrorCode error = RTTry([&] {
        node->Begin(stream);
        if (isMain) BecomeMain(node);
    });
    if (error) node->End(true);
    // The stream needs temporary files. If the disk is too full for them, `error` is usually
    // kErrorOutOfMemory, whose text would mislead the user.
    if (error && isMain) storeError_ = kErrorTempFileOpen, WorkSoon();
    return int32_t(error);
}

int32_t Document::PushData(uint32_t stream, int32_t total, int32_t offset, std::string_view data) {
    const NodePtr node = NodeOfStream(stream);
    if (!node || node->state != StreamNode::kArriving) return kEWHFailed;
    const RTErrorCode error = RTTry([&] { node->Push(total, offset, data); });
    if (error && node == main_) storeError_ = error;
    if (!doc_) WorkSoon();
    return int32_t(error);
}

// Ends a stream. If the stream `main_`, which contains the document itself, has failed, the document becomes
// unusable. If any other stream has failed, only its own data is missing.
int32_t Document::CloseStream(uint32_t stream, int32_t reason) {
    const NodePtr node = NodeOfStream(stream);
    if (!node) return 0;
    node->stream = 0;
    if (!node->HasAll()) node->End(reason != 0 || node->state == StreamNode::kAskedFor);
    if (node == main_ && node->IsBroken()) StopDelivering();
    WorkSoon();
    return 0;
}

int32_t Document::OpenFile(const EWHFileInfo& file) {
    const bool isMain = file.owner == kEWHDocumentOwner;
    if (!channel_->delivers || (isMain && main_)) return kEWHFailed;
    NodePtr node = FindNode([&](const StreamNode& other) {
        return other.state == StreamNode::kAskedFor && other.owner == file.owner &&
               (other.url == file.path || other.url == file.url);
    });
    if (!node) {
        node = StreamNode::New(channel_, file.owner, file.path);
        node->source = file.url;
    }
    const RTErrorCode error = RTTry([&] {
        node->TakeFile(file);
        if (isMain) BecomeMain(node);
    });
    if (error) node->End(true);
    WorkSoon();
    return error ? kEWHFailed : 0;
}

// --- Views -------------------------------------------------------------------------------

int32_t Document::SetViewDef(std::string_view definition) {
    const std::optional<UIDocViewDef> view = DecodeViewDef(definition);
    if (!view) return kEWHBadArgument;
    view_ = view;
    WorkSoon();
    return 0;
}

std::string Document::GetViewDef() {
    if (!doc_) return "";
    UIDocViewDef view;
    UIDocGetViewDef(doc_, &view);
    return EncodeViewDef(view);
}

// --- Commands ----------------------------------------------------------------------------

int32_t Document::Command(const std::string& verb, std::string_view data) {
    if (verb == "print") return Print(data);
    if (verb == "deactivate") {
        StopDelivering();
    } else if (verb == "winevent") {
        RepaintFor(data);
    } else if (verb == "nameddest") {
        destination_ = ewh::TextIn(data);
        WorkSoon();
    } else if (verb == "return") {
        channel_->hasNewerData = true;
    } else if (verb != "draw") {
        return kEWHFailed;
    }
    return 0;
}

// Prints the document. An embedded page is drawn at once, because the browser waits for its picture. Other
// documents are printed later, by the function Work.
int32_t Document::Print(std::string_view data) {
    const std::optional<EWHPrintRequest> request = EWHDecodePrintRequest(data);
    if (!doc_ || !request) return kEWHFailed;
    if (!(PDDocGetPermissions(UIDocGetPDDoc(doc_)) & kMayPrint)) return int32_t(kErrorNotPermitted);
    if (!request->embedded) {
        printRequest_ = request;
        WorkSoon();
        return 0;
    }
    if (isBusy_ || channel_->waiting) return kEWHFailed;
    isBusy_ = true;
    const AtExit done([&] { isBusy_ = false; });
    return PrintPages(*request) ? 0 : kEWHFailed;
}

// Handles a window message that the browser's window has received. WM_REALIZEPALETTE makes the viewer redraw
// a small corner of the page. All other window messages are ignored. `message` begins with the handle of the
// window and the number of the window message, with 4 bytes each.
void Document::RepaintFor(std::string_view message) {
    UIPageView* pageView = doc_ ? UIDocGetPageView(doc_) : nullptr;
    if (!pageView || HWND(ewh::WordAt(message, 0)) == window_ || ewh::WordAt(message, 4) != WM_REALIZEPALETTE)
        return;
    UIRect corner;
    UIPageViewGetAperture(pageView, &corner);
    corner.right = int16_t(corner.left + 2), corner.bottom = int16_t(corner.top + 2);
    UIPageViewInvalidateRect(pageView, &corner);
}

} // namespace embedwin
