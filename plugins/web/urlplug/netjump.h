// The table "NetJump": the way from the viewer and its plug-ins to a web browser.
//
//     HFT netJump = RTGetHFTByNameAndVersion(RTAtomFromString("NetJump"), kNetJumpVersion);
//     if (netJump) // null if the plug-in is not loaded
//         PlugSupEntry<decltype(NetJumpOpenURL)>(netJump, kNetJumpOpenURL)(doc, "http://host/", nullptr);
//
// A driver knows how to hand a URL to one kind of browser, and one driver is the current one. Pre-handlers
// are asked before it, the newest first.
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

// The record stays its owner's. Any procedure may be null.
struct NetJumpDriverProcs {
    void (*configure)(RTWord clientData); // shows its options
    int32_t type;
    RTBool (*matchesApplication)(RTWord clientData, const char* program);
    RTBool (*openURL)(RTWord clientData, UIDoc* doc, const char* url, const char* formData); // true: taken
    void (*activate)(RTWord clientData, RTBool on); // it becomes the current one, or stops being that
    void (*bringBrowserForward)(RTWord clientData);
    RTWord reserved;
    RTBool (*isBusy)(RTWord clientData);
};

// Null when a driver that is not a pre-handler has the name already.
NetJumpDriver* NetJumpRegisterDriver(const char* name, RTWord clientData, const NetJumpDriverProcs* procs);

// A relative URL is resolved against the document's base. The document and the form data may be null.
// Returns whether the URL was taken; none is while another is being opened.
RTBool NetJumpOpenURL(UIDoc* doc, const char* url, const char* formData);

// The browser's program. If there is none, `prompt` lets the user name one.
const char* NetJumpGetApplication(RTBool prompt);

// There is one operation at a time; beginning another returns the same. Updating and checking return
// whether the user has canceled it.
NetJumpProgress* NetJumpBeginProgress(const char* text, RTWord, RTWord);
RTBool NetJumpUpdateProgress(NetJumpProgress* progress, const char* text, int32_t start, int32_t current,
                             int32_t end, int32_t done);
RTBool NetJumpCheckCancel(NetJumpProgress* progress);
void NetJumpEndProgress(NetJumpProgress* progress);
