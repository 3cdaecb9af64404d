// Searching a folder for objects, a block of them at a time.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"

#include <atomic>
#include <map>
#include <memory>

// A search, over the objects that existed when it began.
struct HFIND {
    std::vector<WPObject*> left;
};

// Finds the objects of any of the classes, or of their descendants, whose titles match a pattern with * and
// ?. `count` is the room in `objects`, and then how many there are. Both calls return true if those are the
// last. Otherwise wpclsQueryError is WPERR_BUFFER_TOO_SMALL when more follow, WPERR_OBJECT_NOT_FOUND when
// there are none, or WPERR_INVALID_FOLDER.
VELX_TYPE bool wpclsFindObjectFirst(const std::vector<M_WPObject*>& classes, HFIND* search,
                                    const std::string& titles, WPFolder* folder, bool inSubfolders,
                                    WPObject** objects, uint32_t* count);
VELX_TYPE bool wpclsFindObjectNext(HFIND* search, WPObject** objects, uint32_t* count);
VELX_TYPE void wpclsFindObjectEnd(HFIND* search);

namespace platform::desktop {

// The same search, a folder at a time, for a caller that must not keep the user waiting.
class FolderWalk {
public:
    FolderWalk(std::vector<M_WPObject*> classes, std::string titles, WPFolder* folder, bool inSubfolders)
        : classes_(std::move(classes)), titles_(std::move(titles)),
          inSubfolders_(inSubfolders), folders_{folder} {}

    bool HasMore() const;
    // There were too many folders, or some were too deep.
    bool WasCutShort() const { return !HasMore() && (hasLeftOut_ || next_ < folders_.size()); }
    // Whether the drive of the next folder has told what is in it. While it has not, another one is the next.
    bool CanStep();
    size_t Step(std::vector<WPObject*>* found); // adds to them; returns how many objects it has looked at

private:
    std::vector<M_WPObject*> classes_;
    std::string titles_;
    bool inSubfolders_;
    std::vector<WPFolder*> folders_;
    struct Place {
        std::atomic<bool> isListed = false, leadsBack = false;
    };
    std::map<WPFolder*, std::shared_ptr<Place>> places_; // of folders that a drive has been asked for
    size_t next_ = 0;
    bool hasLeftOut_ = false;
};

} // namespace platform::desktop

VELX_TYPE void wpclsSetError(uint32_t error);
VELX_TYPE uint32_t wpclsQueryError();
