// Objects for addresses of the web. What one does not say itself, it takes from defaults in the user profile,
// which the keywords that begin with DEFAULT set.
#pragma once

#include "platform/desktop/pmwp/classes/programs.h"

class VELX_TYPE WPUrl : public WPDataFile {
public:
    std::string wpQueryUrl();

    bool wpSetup(const SetupString& setup) override;
    HWND wpOpen(uint32_t view) override; // in its browser, else the default one, else the suite's
    bool wpAddSettingsPages(HWND notebook) override;
};
