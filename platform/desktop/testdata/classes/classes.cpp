// A class library for the tests: a class with instance data, one for files, and one that faults.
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

struct M_Note : Metaclass<WPDataFile> {
    M_Note() : Metaclass("Note", "WPDataFile") {}
    std::string wpclsQueryInstanceFilter() override { return "*.MEMO,*.NOTE"; }
    std::string wpclsQueryInstanceType() override { return "Short Note"; }
};

} // namespace

VELX_API M_WPObject* CounterNewClass(int, int) { return new Metaclass<Counter>("Counter", "WPAbstract"); }
VELX_API M_WPObject* NoteNewClass(int, int) { return new M_Note; }
VELX_API M_WPObject* FaultyNewClass(int, int) { return raise(SIGILL), nullptr; }
