// The table "NetJump", by which the viewer and its plug-ins open addresses in a web browser.
//
//     HFT netJump = RTGetHFTByNameAndVersion(RTAtomFromString("NetJump"), kNetJumpVersion);
//     if (netJump) // null if the plug-in is not loaded
//         PlugSupEntry<decltype(NetJumpOpenURL)>(netJump, kNetJumpOpenURL)(doc, "http://host/", nullptr);
//
// A driver passes URLs to one kind of browser. One of the registered drivers is the current one. Each URL is
// first offered to the drivers of the type kNetJumpPreHandler, beginning with the newest.
#pragma once

#include "support/types.h"

struct NetJumpDriver;
struct NetJumpProgress;
struct UIDoc;

inline constexpr int32_t kNetJumpVersion = 1;
enum NetJumpSelector : int32_t {
    kNetJumpRegisterDriver = 1,
    kNetJumpBeginProgress,
    kNetJumpUpdateProgress,
    kNetJumpEndProgress,
    kNetJumpGetApplication,
    kNetJumpCheckCancel,
    kNetJumpOpenURL,
};

inline constexpr int32_t kNetJumpOrdinary = 0; // the only type that the user can choose
inline constexpr int32_t kNetJumpPreHandler = 2779;

// The procedures of a driver. Any of them may be null. This record is not copied, and must remain valid.
struct NetJumpDriverProcs {
    void (*configure)(RTWord clientData); // shows the driver's options
    int32_t type;
    RTBool (*matchesApplication)(RTWord clientData, const char* program);
    // Opens a URL. Returns false if the driver does not take this URL.
    RTBool (*openURL)(RTWord clientData, UIDoc* doc, const char* url, const char* formData);
    // Called when the driver has become the current one (`on` is true), and before another one replaces it.
    void (*activate)(RTWord clientData, RTBool on);
    void (*bringBrowserForward)(RTWord clientData);
    RTWord reserved;
    RTBool (*isBusy)(RTWord clientData);
};

// Registers a driver. Returns null if another driver has the same name. A driver of the type
// kNetJumpPreHandler can have any name.
NetJumpDriver* NetJumpRegisterDriver(const char* name, RTWord clientData, const NetJumpDriverProcs* procs);

// Opens a URL in the browser. A relative URL is joined to the document's base. `doc` and `formData` may be
// null. Returns false if no driver has taken the URL, or if another URL is still being opened.
RTBool NetJumpOpenURL(UIDoc* doc, const char* url, const char* formData);

// Returns the path of the browser's program. If there is none and `prompt` is true, the user can choose one.
const char* NetJumpGetApplication(RTBool prompt);

// These functions show the progress of an operation. Only one operation can be shown at a time. If there is
// one already, NetJumpBeginProgress returns that one instead of a new one. NetJumpUpdateProgress and
// NetJumpCheckCancel return whether the user has canceled the operation.
NetJumpProgress* NetJumpBeginProgress(const char* text, RTWord, RTWord);
RTBool NetJumpUpdateProgress(NetJumpProgress* progress, const char* text, int32_t start, int32_t current,
                             int32_t end, int32_t done);
RTBool NetJumpCheckCancel(NetJumpProgress* progress);
void NetJumpEndProgress(NetJumpProgress* progress);
