// Objects for web addresses. If an object lacks a setting, the default in the user profile is used. The
// keywords that begin with DEFAULT change these defaults.
#pragma once

#include "platform/desktop/pmwp/classes/programs.h"

class VELX_TYPE WPUrl : public WPDataFile {
public:
    std::string wpQueryUrl();

    bool wpSetup(const SetupString& setup) override;
    HWND wpOpen(uint32_t view) override; // in its own browser, the default one, or the suite's
    bool wpAddSettingsPages(HWND notebook) override;
};
