// Objects for web addresses. For settings that an object lacks, it uses the defaults in the user profile,
// which the keywords that begin with DEFAULT set.
#pragma once

#include "platform/desktop/pmwp/classes/programs.h"

class VELX_TYPE WPUrl : public WPDataFile {
public:
    std::string wpQueryUrl();

    bool wpSetup(const SetupString& setup) override;
    HWND wpOpen(uint32_t view) override; // in its own browser, the default one, or the suite's
    bool wpAddSettingsPages(HWND notebook) override;
};
