#include "tools/pagerun/opened.h"

#include "docmodel/security.h"
#include "docmodel/startup.h"
#include "graphics/drawlib.h"
#include "platform/control/codepage.h"
#include "platform/control/drives.h"
#include "support/startup.h"
#include "tools/pagerun/arriving.h"

// The password is that of the user or that of the owner.
static RTBool Authorize(PDDoc* doc, RTWord clientData) {
    std::string password = platform::FromUtf8(reinterpret_cast<const Arguments*>(clientData)->password);
    return (PDDocAuthorize(doc, kMayOpen, password.data()) & kMayOpen) != 0;
}

Opened::Opened(const Arguments& arguments, bool arriving) {
    DRWInit();
    RTInitialize();
    PDInitialize();
    PDPrefSetAntialiasLevel(1);
    PDInitImageCache(64 << 20);
    const std::string drivePath = platform::DrivePath(arguments.words[0]);
    const auto clientData = reinterpret_cast<RTWord>(&arguments);
    if (arriving) {
        RTFile* file = OpenArriving(drivePath);
        InsistOn([&] { doc = PDDocOpenFromRTFileEx(file, Authorize, clientData, true); });
    } else {
        const RTPathPtr path(RTPathFromPlatformPath(drivePath.c_str()));
        doc = PDDocOpenEx(path.get(), nullptr, Authorize, clientData, true);
    }
    // It may have opened without a password, which can still be the owner's.
    if (!arguments.password.empty() && PDDocGetSecurityData(doc)) Authorize(doc, clientData);
}

Opened::~Opened() {
    PDShutdown();
    RTShutdown();
    DRWCleanup();
}
