// The browser's end of the connection to the viewer for one document.
#pragma once

#include "plugins/web/link/link.h"

class EWHInstance {
public:
    // `browser` gets the viewer's events. `ended` is called if the viewer ends the connection before Close.
    // These callbacks must not destroy this object.
    EWHInstance(EWHBrowserSide* browser, std::function<void(int32_t reason)> ended);
    ~EWHInstance() { Close(); }
    EWHInstance(const EWHInstance&) = delete;

    int32_t Open(EWHLink* link);

    // Asks the viewer to close the document, and waits up to two minutes until the viewer has closed it.
    void Close();

    // Gives access to the functions of the viewer. They fail with kEWHErrorBusy while an event of the viewer
    // is being handled, and once the connection is being closed.
    EWHViewerSide* operator->() { return &viewer_; }

private:
    int32_t Send(EWHEvent event, std::string* reply);
    int32_t Receive(const EWHEvent& event);

    EWHBrowserSide* const browser_;
    const std::function<void(int32_t reason)> ended_;
    EWHViewerStub viewer_;
    EWHLink* link_ = nullptr;
    EWHConnection connection_;
    int dispatching_ = 0;
    bool closing_ = false, peerHasClosed_ = false, calledWhileClosing_ = false;
};
