// Encodes and decodes the events of the protocol. The function that decodes an event follows the one that
// encodes it.
#include "plugins/web/link/protocol.h"

#include "platform/control/bytes.h"

using namespace ewh;
using platform::Terminated;

namespace {

// The types of events, which are also the keys of their first parameters.
constexpr uint32_t kNew = Key("NEW "), kOpenWindow = Key("OWIN"), kSetWindow = Key("SWIN"),
                   kCommand = Key("CMD "), kOpenStream = Key("SOPN"), kPush = Key("PUSH"),
                   kCloseStream = Key("SCLO"), kOpenFile = Key("FOPN"), kSetViewDef = Key("SDVD"),
                   kGetViewDef = Key("GDVD"), kClosing = Key("CLSG"), kRead = Key("READ"),
                   kCancelRanges = Key("CRNG"), kProcedureCall = Key("PRC "), kClosingDone = Key("CCLS");

// The keys of the parameters that follow the first one in an event.
constexpr uint32_t kClip = Key("SWCP"), kCommandLength = Key("CMDL"), kCommandData = Key("CMDD"),
                   kOwner = Key("OWNR"), kRequest = Key("UREQ"), kAction = Key("UACT"), kTotal = Key("LEN "),
                   kMode = Key("MODE"), kData = Key("PDAT"), kOffset = Key("POFS"), kReason = Key("RESN"),
                   kFileSystem = Key("FSYS"), kPathType = Key("FSTP"), kViewDef = Key("DVDR"),
                   kRanges = Key("RANG"), kCallData = Key("PRCD"), kRelated = Key("RLTD");

constexpr size_t kWord = 4, kRectSize = 4 * kWord, kClassSize = 64, kRangeSize = 3 * kWord;

// The order of the four words must match RectIn, which reads them back by position.
std::string Bytes(const RECTL& rect) { return Words({rect.xLeft, rect.yBottom, rect.xRight, rect.yTop}); }
RECTL RectIn(std::string_view bytes) {
    return {WordAt(bytes, 0), WordAt(bytes, kWord), WordAt(bytes, 2 * kWord), WordAt(bytes, 3 * kWord)};
}

// Tells whether the data ends at INT32_MAX or before. It subtracts instead of adding, so that
// nothing overflows, and tests the sign first because INT32_MAX minus a negative offset would. At
// offset INT32_MAX, 0 bytes pass and 1 byte fails.
bool IsSound(int32_t offset, size_t length) { return offset >= 0 && length <= size_t(INT32_MAX - offset); }

// Reads the parameters that every event for opening a stream has, whether the browser or the viewer has sent
// it.
std::optional<EWHStreamInfo> StreamIn(const EWHEvent& event) {
    const auto id = event.Number(kOpenStream);
    const auto owner = event.Text(kOwner), url = event.Text(kRequest);
    const auto modeByte = event.Exactly(kMode, 1);
    // These test whether the parameters are there, not their values, so a stream number of 0
    // passes.
    if (!id || !owner || !url || !modeByte) return {};
    // The mode has an unsigned type, so a byte of 0xFF becomes 255 and fails the next test, as 4
    // does.
    const auto mode = EWHMode(modeByte->front());
    if (mode > kEWHAsFile) return {};
    // The total keeps its default of -1 here, because only the browser's event has one.
    // OnOpenStream adds it.
    return EWHStreamInfo{uint32_t(*id), *owner, *url, mode};
}

// A piece of a stream, as both directions send it. `data` is a view and owns nothing, so it must
// not be kept after the call.
struct Push {
    uint32_t stream;
    int32_t offset;
    std::string_view data;
};
std::optional<Push> PushIn(const EWHEvent& event) {
    const auto id = event.Number(kPush), offset = event.Number(kOffset);
    const auto data = event.Find(kData);
    if (!id || !offset || !data || !IsSound(*offset, data->size())) return {};
    return Push{uint32_t(*id), *offset, *data};
}

// Serves both directions, since their events for closing a stream have the same two parameters.
template <class Side> int32_t OnCloseStream(const EWHEvent& event, Side* side) {
    const auto id = event.Number(kCloseStream), reason = event.Number(kReason);
    return id && reason ? side->CloseStream(uint32_t(*id), *reason) : kEWHFailed;
}

} // namespace

// --- From the browser to the viewer ------------------------------------------------------

int32_t EWHViewerStub::NewInstance() {
    constexpr int32_t kVersion = 0x00010001;
    constexpr size_t kReserved = 68;
    return Send({{kNew, Words({kVersion}) + std::string(kReserved, '\0')}});
}

int32_t EWHViewerStub::OpenWindow(HWND window, const std::string& viewClass, const RECTL& rect) {
    // Everything goes into one parameter of 4 + 64 + 16 = 84 bytes. OnOpenWindow takes it apart at
    // the same offsets and refuses any other length.
    return Send({{kOpenWindow, Words({window}) + Field(viewClass, kClassSize) + Bytes(rect)}});
}
static int32_t OnOpenWindow(const EWHEvent& event, EWHViewerSide* viewer) {
    const auto data = event.Exactly(kOpenWindow, kWord + kClassSize + kRectSize);
    if (!data) return kEWHFailed;
    return viewer->OpenWindow(HWND(WordAt(*data, 0)), TextIn(data->substr(kWord, kClassSize)),
                              RectIn(data->substr(kWord + kClassSize)));
}

int32_t EWHViewerStub::SetWindow(const RECTL& rect) {
    // The clip is sent as four zeros. OnSetWindow insists that it is there with its 16 bytes, but
    // does not pass it on to the viewer.
    return Send({{kSetWindow, Bytes(rect)}, {kClip, Bytes({})}});
}
static int32_t OnSetWindow(const EWHEvent& event, EWHViewerSide* viewer) {
    const auto rect = event.Exactly(kSetWindow, kRectSize);
    return rect && event.Exactly(kClip, kRectSize) ? viewer->SetWindow(RectIn(*rect)) : kEWHFailed;
}

int32_t EWHViewerStub::Command(const std::string& verb, std::string_view data) {
    // These strings have names so that they live until Send returns. Temporaries would end with
    // the statement that fills `params`.
    const std::string name = Terminated(verb), length = Words({int64_t(data.size())});
    std::vector<EWHEventParam> params = {{kCommand, name}, {kCommandLength, length}};
    // Empty data is left out altogether, and the length of 0 tells the receiver not to look for
    // it.
    if (!data.empty()) params.push_back({kCommandData, data});
    return Send(std::move(params));
}
static int32_t OnCommand(const EWHEvent& event, EWHViewerSide* viewer) {
    const auto length = event.Number(kCommandLength);
    if (!length) return kEWHFailed;
    // The length must match the data exactly, so 6 with "short" fails. A negative length turns
    // into a number of at least 2^31 here.
    const auto data = *length ? event.Exactly(kCommandData, uint32_t(*length)) : "";
    return data ? viewer->Command(*event.Text(kCommand), *data) : kEWHFailed;
}

int32_t EWHViewerStub::OpenStream(const EWHStreamInfo& stream) {
    // The URL is sent twice, as the request and as the action. The receiver reads the request.
    return Send({{kOpenStream, Words({stream.id})},
                 {kOwner, Terminated(stream.owner)},
                 {kRequest, Terminated(stream.url)},
                 {kAction, Terminated(stream.url)},
                 {kTotal, Words({stream.total})},
                 {kMode, std::string(1, char(stream.mode))}});
}
static int32_t OnOpenStream(const EWHEvent& event, EWHViewerSide* viewer) {
    std::optional<EWHStreamInfo> stream = StreamIn(event);
    // The total must be present, but can be -1 for a stream of unknown length.
    const auto total = event.Number(kTotal);
    if (!stream || !total) return kEWHFailed;
    stream->total = *total;
    return viewer->OpenStream(*stream);
}

int32_t EWHViewerStub::PushData(uint32_t stream, int32_t total, int32_t offset, std::string_view data) {
    // The browser's Write sends the same type of event without a total. OnPush requires one, so
    // the two are not interchangeable.
    return Send(
        {{kPush, Words({stream})}, {kData, data}, {kOffset, Words({offset})}, {kTotal, Words({total})}});
}
static int32_t OnPush(const EWHEvent& event, EWHViewerSide* viewer) {
    const std::optional<Push> push = PushIn(event);
    const auto total = event.Number(kTotal);
    return push && total ? viewer->PushData(push->stream, *total, push->offset, push->data) : kEWHFailed;
}

int32_t EWHViewerStub::CloseStream(uint32_t stream, int32_t reason) {
    return Send({{kCloseStream, Words({stream})}, {kReason, Words({reason})}});
}

int32_t EWHViewerStub::OpenFile(const EWHFileInfo& file) {
    // The owner is sent twice, and the receiver reads the second one. The path takes the key that
    // has the URL when a stream is opened, and the URL goes under the action.
    return Send({{kOpenFile, Terminated(file.owner)},
                 {kOwner, Terminated(file.owner)},
                 {kRequest, Terminated(file.path)},
                 {kFileSystem, Terminated(file.fileSystem)},
                 {kPathType, Terminated(file.pathType)},
                 {kAction, Terminated(file.url)}});
}
static int32_t OnOpenFile(const EWHEvent& event, EWHViewerSide* viewer) {
    const auto owner = event.Text(kOwner), path = event.Text(kRequest), url = event.Text(kAction),
               pathType = event.Text(kPathType), fileSystem = event.Text(kFileSystem);
    // Only a missing text is an error. An empty file system is valid and selects the default one.
    if (!owner || !path || !url || !pathType || !fileSystem) return kEWHFailed;
    // The order here is that of the members of EWHFileInfo, not that of the parameters in the
    // event.
    return viewer->OpenFile({*owner, *path, *url, *pathType, *fileSystem});
}

int32_t EWHViewerStub::SetViewDef(std::string_view definition) {
    // A definition of the wrong size is refused here, before anything is sent.
    return definition.size() == kEWHViewDefSize ? Send({{kSetViewDef, definition}}) : kEWHBadArgument;
}

// Returns an empty string if the call fails, if the reply can't be decoded, or if it has no
// definition of 76 bytes. The caller can't tell these cases apart.
std::string EWHViewerStub::GetViewDef() {
    constexpr size_t kReplyHeaders = 68;
    // The size of this string is the room that the viewer gets for its reply: 2 * 76 + 68 = 220
    // bytes.
    std::string bytes(2 * kEWHViewDefSize + kReplyHeaders, '\0');
    // Calls the sender directly, because Send asks for no reply.
    if (sender_({{{kGetViewDef, ""}}}, &bytes)) return "";
    const std::optional<EWHEvent> reply = EWHDecodeEvent(bytes);
    return reply ? std::string(reply->Exactly(kViewDef, kEWHViewDefSize).value_or("")) : "";
}
static int32_t OnGetViewDef(std::span<char> area, EWHViewerSide* viewer) {
    const std::string definition = viewer->GetViewDef();
    EWHEvent reply = {.capacity = uint32_t(area.size())};
    // Having no definition is not an error: the reply then goes out without parameters, and
    // GetViewDef makes an empty string of it.
    if (!definition.empty()) reply.params.push_back({kViewDef, definition});
    return EWHEncodeEvent(reply, area) ? 0 : kEWHNoMemory;
}

int32_t EWHViewerStub::Closing() { return Send({{kClosing, ""}}); }

int32_t EWHDispatch(const EWHEvent& event, std::span<char> reply, EWHViewerSide* viewer) {
    // Room for a reply and the type must fit together. Any other event with such room is refused,
    // and so is kGetViewDef without it, since the switch has no case for it.
    if (!reply.empty()) return event.Type() == kGetViewDef ? OnGetViewDef(reply, viewer) : kEWHFailed;
    switch (event.Type()) {
    case kNew: return viewer->NewInstance();
    case kOpenWindow: return OnOpenWindow(event, viewer);
    case kSetWindow: return OnSetWindow(event, viewer);
    case kCommand: return OnCommand(event, viewer);
    case kOpenStream: return OnOpenStream(event, viewer);
    case kPush: return OnPush(event, viewer);
    case kCloseStream: return OnCloseStream(event, viewer);
    case kOpenFile: return OnOpenFile(event, viewer);
    // The type is the key of the first parameter, so that parameter exists here.
    case kSetViewDef: return viewer->SetViewDef(event.params[0].data);
    case kClosing: return viewer->Closing();
    }
    return kEWHFailed;
}

// --- From the viewer to the browser ------------------------------------------------------

int32_t EWHBrowserStub::OpenStream(const EWHStreamInfo& stream) {
    // Sends neither the action nor the total, so the browser sees a total of -1, whatever `stream`
    // has.
    return Send({{kOpenStream, Words({stream.id})},
                 {kOwner, Terminated(stream.owner)},
                 {kRequest, Terminated(stream.url)},
                 {kMode, std::string(1, char(stream.mode))}});
}

// Sends each range as its offset, its length and a zero. An empty range ends the list.
int32_t EWHBrowserStub::ReadRanges(uint32_t stream, const std::vector<EWHRange>& ranges) {
    std::string list;
    // A range of length 0 in `ranges` would look like the end of the list and hide those after it.
    for (const EWHRange& range : ranges) list += Words({range.offset, range.length, 0});
    return Send({{kRead, Words({stream})}, {kRanges, list + Words({0, 0, 0})}});
}
static int32_t OnRead(const EWHEvent& event, EWHBrowserSide* browser) {
    const auto id = event.Number(kRead);
    const auto list = event.Find(kRanges);
    if (!id || !list) return kEWHFailed;
    std::vector<EWHRange> ranges;
    // Stops at the first empty range, or when fewer than 12 bytes are left, so a list without an
    // end mark is read too.
    for (size_t at = 0; at + kRangeSize <= list->size(); at += kRangeSize) {
        const EWHRange range = {WordAt(*list, at), WordAt(*list, at + kWord)};
        if (range.length == 0) break;
        // A negative length becomes larger than INT32_MAX by the cast, and fails with the ranges
        // that end too far out. One such range refuses the whole event, even if others before it
        // were valid.
        if (!IsSound(range.offset, uint32_t(range.length))) return kEWHFailed;
        ranges.push_back(range);
    }
    // The browser is never asked for an empty list of ranges.
    return ranges.empty() ? kEWHFailed : browser->ReadRanges(uint32_t(*id), ranges);
}

int32_t EWHBrowserStub::CancelRanges(uint32_t stream) { return Send({{kCancelRanges, Words({stream})}}); }

int32_t EWHBrowserStub::Write(uint32_t stream, int32_t offset, std::string_view data) {
    return Send({{kPush, Words({stream})}, {kData, data}, {kOffset, Words({offset})}});
}

int32_t EWHBrowserStub::CloseStream(uint32_t stream, int32_t reason) {
    return Send({{kCloseStream, Words({stream})}, {kReason, Words({reason})}});
}

int32_t EWHBrowserStub::ProcedureCall(const std::string& verb, std::string_view data) {
    // Unlike Command, this sends the data even if it is empty, because the receiver requires the
    // parameter. The two zeros at the end are not read by EWHDispatch.
    return Send({{kProcedureCall, Terminated(verb)}, {kCallData, data}, {kRelated, Words({0, 0})}});
}

int32_t EWHBrowserStub::ClosingDone() { return Send({{kClosingDone, Words({0})}}); }

// Each case either returns the result of the browser's call or breaks when a parameter is missing
// or invalid, which leads to the error at the end. Types that only the viewer knows, such as kNew,
// end there too.
int32_t EWHDispatch(const EWHEvent& event, EWHBrowserSide* browser) {
    switch (event.Type()) {
    case kOpenStream:
        if (const auto stream = StreamIn(event)) return browser->OpenStream(*stream);
        break;
    case kRead: return OnRead(event, browser);
    case kCancelRanges:
        if (const auto id = event.Number(kCancelRanges)) return browser->CancelRanges(uint32_t(*id));
        break;
    case kPush:
        if (const auto push = PushIn(event)) return browser->Write(push->stream, push->offset, push->data);
        break;
    case kCloseStream: return OnCloseStream(event, browser);
    case kProcedureCall:
        if (const auto data = event.Find(kCallData))
            return browser->ProcedureCall(*event.Text(kProcedureCall), *data);
        break;
    case kClosingDone: return browser->ClosingDone();
    }
    return kEWHFailed;
}
