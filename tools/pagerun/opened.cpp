#include "tools/pagerun/opened.h"

#include "docmodel/security.h"
#include "docmodel/startup.h"
#include "graphics/drawlib.h"
#include "platform/control/codepage.h"
#include "platform/control/drives.h"
#include "support/startup.h"

// The password is that of the user or that of the owner.
static RTBool Authorize(PDDoc* doc, RTWord clientData) {
    std::string password = platform::FromUtf8(reinterpret_cast<const Arguments*>(clientData)->password);
    return (PDDocAuthorize(doc, kMayOpen, password.data()) & kMayOpen) != 0;
}

Opened::Opened(const Arguments& arguments) {
    DRWInit();
    RTInitialize();
    PDInitialize();
    PDPrefSetAntialiasLevel(1);
    PDInitImageCache(64 << 20);
    const RTPathPtr path(RTPathFromPlatformPath(platform::DrivePath(arguments.words[0]).c_str()));
    const auto clientData = reinterpret_cast<RTWord>(&arguments);
    doc = PDDocOpenEx(path.get(), nullptr, Authorize, clientData, true);
    // It may have opened without a password, which can still be the owner's.
    if (!arguments.password.empty() && PDDocGetSecurityData(doc)) Authorize(doc, clientData);
}

Opened::~Opened() {
    PDShutdown();
    RTShutdown();
    DRWCleanup();
}
