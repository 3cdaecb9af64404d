// Objects that start a program: program references and program files. No command shell is involved.
#pragma once

#include "platform/desktop/pmwp/classes/files.h"

struct PROGDETAILS {
    std::string executable, parameters, startupDirectory;
    std::vector<std::string> environment; // "NAME=value", added to the shell's own
};

VELX_TYPE std::string EnvironmentBlock(const PROGDETAILS& details); // for DosExecPgm
// Starts a program. `argument` must already be quoted. It replaces "%*" in the parameters, or follows them.
VELX_TYPE bool StartProgram(const PROGDETAILS& details, const std::string& argument);

namespace platform::desktop {
// Starts the program whose file has the path `command.executable`. Unlike StartProgram, this function does
// not replace "%*" in the parameters.
bool RunCommand(const PROGDETAILS& command);
} // namespace platform::desktop

// What WPProgram and WPProgramFile have in common. Use a dynamic_cast to get it from an object.
class VELX_TYPE Startable {
public:
    virtual ~Startable() = default;
    virtual PROGDETAILS wpQueryProgDetails() = 0;
    bool Start(const std::string& file = ""); // with that file as its argument
};

class VELX_TYPE WPProgram : public WPAbstract, public Startable {
public:
    PROGDETAILS wpQueryProgDetails() override;
    bool wpSetup(const SetupString& setup) override;
    HWND wpOpen(uint32_t view) override;
    bool wpAddSettingsPages(HWND notebook) override;
    bool wpDragOver(WPObject* dragged, uint16_t operation) override;
    bool wpDrop(WPObject* dragged, uint16_t operation) override;
};

class VELX_TYPE WPProgramFile : public WPDataFile, public Startable {
public:
    PROGDETAILS wpQueryProgDetails() override;
    bool wpSetup(const SetupString& setup) override;
    HPOINTER wpQueryIcon() override { return WPObject::wpQueryIcon(); }
    HWND wpOpen(uint32_t view) override;
    bool wpDragOver(WPObject* dragged, uint16_t operation) override;
    bool wpDrop(WPObject* dragged, uint16_t operation) override;
};
