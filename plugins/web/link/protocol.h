// The protocol between a browser and a viewer for one document.
//
// Each side is an interface, which the side itself implements. The other side calls a stub, which turns
// each call into an event; EWHDispatch turns the event back into a call. Results are 0 for success. Only
// whether it was 0 crosses the link.
//
// A stream has a number that its opener chooses: the browser odd ones, the viewer even ones.
#pragma once

#include "platform/windows/types.h"
#include "plugins/web/link/event.h"

#include <functional>

inline constexpr int32_t kEWHFailed = 1, kEWHNoMemory = 2, kEWHBadArgument = 3;

inline constexpr char kEWHDocumentOwner[] = "docstream"; // other owners name a type of auxiliary data
inline constexpr char kEWHEmbeddedView[] = "UIEmbeddedView", kEWHExternalView[] = "UIExternalView";
inline constexpr size_t kEWHViewDefSize = 76;

enum EWHMode : uint8_t { kEWHNormal, kEWHWrite, kEWHRead, kEWHAsFile };

struct EWHStreamInfo {
    uint32_t id;
    std::string owner, url;
    EWHMode mode;
    int32_t total = -1; // not known
};

struct EWHFileInfo {
    std::string owner, path, url;
    std::string pathType = "Cstring", fileSystem = ""; // the viewer's default one
};

struct EWHRange {
    int32_t offset, length; // a range that was received begins at 0 or later, isn't empty and ends below 2 GB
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
    virtual int32_t CloseStream(uint32_t stream, int32_t reason) = 0; // 0: its normal end
    virtual int32_t OpenFile(const EWHFileInfo& file) = 0;
    virtual int32_t SetViewDef(std::string_view definition) = 0;
    virtual std::string GetViewDef() = 0; // empty if there is none
    virtual int32_t Closing() = 0;        // to be answered with ClosingDone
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

// Sends an event. `reply` is null, or has the size that the reply may have and gets its bytes.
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

// An event of an unknown type, or with a parameter that is missing or makes no sense, fails without a call.
int32_t EWHDispatch(const EWHEvent& event, std::span<char> reply, EWHViewerSide* viewer);
int32_t EWHDispatch(const EWHEvent& event, EWHBrowserSide* browser);
