// A class library for the tests: a class with instance data, one for files, and two that fault.
#include "platform/desktop/pmwp/classes/files.h"

#include <csignal>

namespace {

// COUNT=n adds to a number, which shows in the title.
class Counter : public WPAbstract {
    bool wpSetup(const SetupString& setup) override {
        count_ += atoi(setup.Value("COUNT").value_or("0").c_str());
        return WPAbstract::wpSetup(setup);
    }
    bool wpSaveState() override { return wpSaveLong("Counter", 1, count_), WPAbstract::wpSaveState(); }
    bool wpRestoreState() override { return count_ = wpRestoreLong("Counter", 1).value_or(0), true; }
    std::string wpQueryTitle() override { return WPAbstract::wpQueryTitle() + " " + std::to_string(count_); }

    uint32_t count_ = 0;
};

// After BREAK=YES it faults whenever it is drawn or opened.
class Brittle : public WPAbstract {
    bool wpSetup(const SetupString& setup) override {
        return broken_ = setup.Find("BREAK"), WPAbstract::wpSetup(setup);
    }
    HPOINTER wpQueryIcon() override { return broken_ ? raise(SIGILL) : WPAbstract::wpQueryIcon(); }
    HWND wpOpen(uint32_t view) override { return broken_ ? raise(SIGILL) : WPAbstract::wpOpen(view); }

    bool broken_ = false;
};

struct M_Note : Metaclass<WPDataFile> {
    M_Note() : Metaclass("Note", "WPDataFile") {}
    std::string wpclsQueryInstanceFilter() override { return "*.MEMO,*.NOTE"; }
    std::string wpclsQueryInstanceType() override { return "Short Note"; }
};

} // namespace

VELX_API M_WPObject* CounterNewClass(int, int) { return new Metaclass<Counter>("Counter", "WPAbstract"); }
VELX_API M_WPObject* BrittleNewClass(int, int) { return new Metaclass<Brittle>("Brittle", "WPAbstract"); }
VELX_API M_WPObject* NoteNewClass(int, int) { return new M_Note; }
VELX_API M_WPObject* FaultyNewClass(int, int) { return raise(SIGILL), nullptr; }
