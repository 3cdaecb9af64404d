// The protocol between a browser and the viewer for one document.
//
// EWHViewerSide has the calls from the browser to the viewer, and EWHBrowserSide those from the viewer to the
// browser. Each program implements its own interface, and calls a stub of the other one. The stub turns a
// call into an event, and EWHDispatch turns it back. A result of 0 means success.
//
// The program that opens a stream chooses its number: the browser an odd one, and the viewer an even one.
#pragma once

#include "platform/windows/types.h"
#include "plugins/web/link/event.h"

#include <functional>

inline constexpr int32_t kEWHFailed = 1, kEWHNoMemory = 2, kEWHBadArgument = 3;

// The value of `owner`, in EWHStreamInfo and EWHFileInfo, for the document itself. For auxiliary data,
// `owner` is the type of the data, such as "FDF".
inline constexpr char kEWHDocumentOwner[] = "docstream";
// The classes of views: inside a web page, or as the whole window.
inline constexpr char kEWHEmbeddedView[] = "UIEmbeddedView", kEWHExternalView[] = "UIExternalView";
inline constexpr size_t kEWHViewDefSize = 76;

enum EWHMode : uint8_t { kEWHNormal, kEWHWrite, kEWHRead, kEWHAsFile };

struct EWHStreamInfo {
    uint32_t id;
    std::string owner, url;
    EWHMode mode;
    int32_t total = -1; // -1 if unknown
};

struct EWHFileInfo {
    std::string owner, path, url;
    std::string pathType = "Cstring", fileSystem = ""; // empty for the viewer's default file system
};

struct EWHRange {
    // Ranges from EWHDispatch begin at 0 or later, are not empty, and end below 2 GB.
    int32_t offset, length;
    int64_t End() const { return int64_t(offset) + length; }
    friend bool operator==(const EWHRange&, const EWHRange&) = default;
};

class EWHViewerSide {
public:
    virtual ~EWHViewerSide() = default;
    virtual int32_t NewInstance() = 0;
    virtual int32_t OpenWindow(HWND window, const std::string& viewClass, const RECTL& rect) = 0;
    virtual int32_t SetWindow(const RECTL& rect) = 0;
    virtual int32_t Command(const std::string& verb, std::string_view data) = 0;
    virtual int32_t OpenStream(const EWHStreamInfo& stream) = 0;
    virtual int32_t PushData(uint32_t stream, int32_t total, int32_t offset, std::string_view data) = 0;
    virtual int32_t CloseStream(uint32_t stream, int32_t reason) = 0; // `reason` is 0 at the normal end
    virtual int32_t OpenFile(const EWHFileInfo& file) = 0;
    virtual int32_t SetViewDef(std::string_view definition) = 0;
    virtual std::string GetViewDef() = 0; // returns an empty string if there is none
    virtual int32_t Closing() = 0;        // the viewer calls ClosingDone when it has closed
};

class EWHBrowserSide {
public:
    virtual ~EWHBrowserSide() = default;
    virtual int32_t OpenStream(const EWHStreamInfo& stream) = 0;
    virtual int32_t ReadRanges(uint32_t stream, const std::vector<EWHRange>& ranges) = 0;
    virtual int32_t CancelRanges(uint32_t stream) = 0;
    virtual int32_t Write(uint32_t stream, int32_t offset, std::string_view data) = 0;
    virtual int32_t CloseStream(uint32_t stream, int32_t reason) = 0;
    virtual int32_t ProcedureCall(const std::string& verb, std::string_view data) = 0;
    virtual int32_t ClosingDone() = 0;
};

// Sends an event, and returns 0 if it was accepted. `reply` is null if no reply is wanted. Otherwise it must
// have the size of the largest possible reply, and gets the reply's bytes.
using EWHSender = std::function<int32_t(EWHEvent event, std::string* reply)>;

class EWHViewerStub final : public EWHViewerSide {
public:
    explicit EWHViewerStub(EWHSender sender) : sender_(std::move(sender)) {}
    int32_t NewInstance() override;
    int32_t OpenWindow(HWND window, const std::string& viewClass, const RECTL& rect) override;
    int32_t SetWindow(const RECTL& rect) override;
    int32_t Command(const std::string& verb, std::string_view data) override;
    int32_t OpenStream(const EWHStreamInfo& stream) override;
    int32_t PushData(uint32_t stream, int32_t total, int32_t offset, std::string_view data) override;
    int32_t CloseStream(uint32_t stream, int32_t reason) override;
    int32_t OpenFile(const EWHFileInfo& file) override;
    int32_t SetViewDef(std::string_view definition) override;
    std::string GetViewDef() override;
    int32_t Closing() override;

private:
    int32_t Send(std::vector<EWHEventParam> params) { return sender_({std::move(params)}, nullptr); }
    EWHSender sender_;
};

class EWHBrowserStub final : public EWHBrowserSide {
public:
    explicit EWHBrowserStub(EWHSender sender) : sender_(std::move(sender)) {}
    int32_t OpenStream(const EWHStreamInfo& stream) override;
    int32_t ReadRanges(uint32_t stream, const std::vector<EWHRange>& ranges) override;
    int32_t CancelRanges(uint32_t stream) override;
    int32_t Write(uint32_t stream, int32_t offset, std::string_view data) override;
    int32_t CloseStream(uint32_t stream, int32_t reason) override;
    int32_t ProcedureCall(const std::string& verb, std::string_view data) override;
    int32_t ClosingDone() override;

private:
    int32_t Send(std::vector<EWHEventParam> params) { return sender_({std::move(params)}, nullptr); }
    EWHSender sender_;
};

// Makes the call that an event stands for, and returns its result. Returns an error if the type is unknown,
// or a parameter missing or invalid.
int32_t EWHDispatch(const EWHEvent& event, std::span<char> reply, EWHViewerSide* viewer);
int32_t EWHDispatch(const EWHEvent& event, EWHBrowserSide* browser);
