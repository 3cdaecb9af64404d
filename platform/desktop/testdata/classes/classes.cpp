// A library with classes for the tests.
#include "platform/desktop/pmwp/classes/files.h"
#include "platform/desktop/pmwp/classes/find.h"

#include <csignal>
#include <stdexcept>

namespace {

// An object with a number, which is shown in its title. COUNT=n adds n to the number. FAULT=EXCEPTION throws
// an exception, and any other value of FAULT crashes.
class Counter : public WPAbstract {
    bool wpSetup(const SetupString& setup) override {
        if (setup.Value("FAULT") == "EXCEPTION") throw std::runtime_error("as asked");
        if (setup.Find("FAULT")) raise(SIGILL);
        count_ += atoi(setup.Value("COUNT").value_or("0").c_str());
        return WPAbstract::wpSetup(setup);
    }
    bool wpSaveState() override { return wpSaveLong("Counter", 1, count_), WPAbstract::wpSaveState(); }
    bool wpRestoreState() override { return count_ = wpRestoreLong("Counter", 1).value_or(0), true; }
    std::string wpQueryTitle() override { return WPAbstract::wpQueryTitle() + " " + std::to_string(count_); }

    uint32_t count_ = 0;
};

// An object that crashes whenever it is drawn or opened, if its last setup string contained BREAK.
class Brittle : public WPAbstract {
    bool wpSetup(const SetupString& setup) override {
        return broken_ = setup.Find("BREAK"), WPAbstract::wpSetup(setup);
    }
    HPOINTER wpQueryIcon() override { return broken_ ? raise(SIGILL) : WPAbstract::wpQueryIcon(); }
    HWND wpOpen(uint32_t view) override { return broken_ ? raise(SIGILL) : WPAbstract::wpOpen(view); }

    bool broken_ = false;
};

// An object that searches its folder. FIND=pattern changes its title to the titles that were found. The
// search returns two objects at a time, with a plus sign between these groups.
class Finder : public WPAbstract {
    bool wpSetup(const SetupString& setup) override {
        HFIND search;
        WPObject* found[2];
        uint32_t count = std::size(found);
        std::string titles;
        bool isLast =
            wpclsFindObjectFirst({somFindClass("WPFileSystem")}, &search, setup.Value("FIND").value_or(""),
                                 wpQueryFolder(), true, found, &count);
        for (;; isLast = wpclsFindObjectNext(&search, found, &count)) {
            for (uint32_t i = 0; i < count; i++) titles += found[i]->wpQueryTitle();
            if (isLast || wpclsQueryError() != WPERR_BUFFER_TOO_SMALL) break;
            titles += '+';
        }
        wpclsFindObjectEnd(&search);
        return wpSetTitle(titles);
    }
};

// A file that is renamed when it is dropped on a program. The program is not started.
class Note : public WPDataFile {
    bool wpDroppedOnObject(WPObject* target) override {
        return target->somIsA("WPProgram") && wpSetTitle("Taken.NOTE");
    }
};

struct M_Note : Metaclass<Note> {
    M_Note() : Metaclass("Note", "WPDataFile") {}
    std::string wpclsQueryInstanceFilter() override { return "*.MEMO,*.NOTE"; }
    std::string wpclsQueryInstanceType() override { return "Short Note"; }
};

} // namespace

VELX_API M_WPObject* CounterNewClass(int, int) { return new Metaclass<Counter>("Counter", "WPAbstract"); }
VELX_API M_WPObject* BrittleNewClass(int, int) { return new Metaclass<Brittle>("Brittle", "WPAbstract"); }
VELX_API M_WPObject* NoteNewClass(int, int) { return new M_Note; }
VELX_API M_WPObject* FaultyNewClass(int, int) { return raise(SIGILL), nullptr; }
VELX_API M_WPObject* FinderNewClass(int, int) { return new Metaclass<Finder>("Finder", "WPAbstract"); }
