// Searches a folder for objects, and returns a limited number of them at a time.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"

#include <atomic>
#include <map>
#include <memory>

// A search: the objects that were found and have not been returned yet.
struct HFIND {
    std::vector<WPObject*> left;
};

// These functions find the objects in a folder that belong to one of the classes, or to a class derived from
// one of them. The titles of the objects must match the pattern `titles`, which can contain * and ?. `count`
// is the size of the array `objects`, and receives the number of objects returned.
//
// The functions return true if they have returned the last objects. Otherwise they return false, and
// wpclsQueryError returns the reason:
// - WPERR_BUFFER_TOO_SMALL: There are further objects.
// - WPERR_OBJECT_NOT_FOUND: There were no objects to return.
// - WPERR_INVALID_FOLDER: `folder` is null.
VELX_TYPE bool wpclsFindObjectFirst(const std::vector<M_WPObject*>& classes, HFIND* search,
                                    const std::string& titles, WPFolder* folder, bool inSubfolders,
                                    WPObject** objects, uint32_t* count);
VELX_TYPE bool wpclsFindObjectNext(HFIND* search, WPObject** objects, uint32_t* count);
VELX_TYPE void wpclsFindObjectEnd(HFIND* search);

namespace platform::desktop {

// Searches like wpclsFindObjectFirst, but one folder at a time, for a caller that must not keep the user
// waiting.
class FolderWalk {
public:
    FolderWalk(std::vector<M_WPObject*> classes, std::string titles, WPFolder* folder, bool inSubfolders)
        : classes_(std::move(classes)), titles_(std::move(titles)),
          inSubfolders_(inSubfolders), folders_{folder} {}

    bool HasMore() const;
    // Whether the search is over but has left out folders, because there were too many, some were too deep,
    // or a drive could not read one.
    bool WasCutShort() const { return !HasMore() && (hasLeftOut_ || next_ < folders_.size()); }
    // Whether the next folder can be searched without waiting for its drive.
    bool CanStep();
    // Searches the next folder, and adds the objects that match to `found`. Returns how many objects were
    // compared, including those that do not match.
    size_t Step(std::vector<WPObject*>* found);

private:
    std::vector<M_WPObject*> classes_;
    std::string titles_;
    bool inSubfolders_;
    std::vector<WPFolder*> folders_;
    struct Place {
        std::atomic<bool> isListed = false, leadsBack = false;
    };
    std::map<WPFolder*, std::shared_ptr<Place>> places_; // folders whose drives have been asked
    size_t next_ = 0;
    bool hasLeftOut_ = false;
};

} // namespace platform::desktop

VELX_TYPE void wpclsSetError(uint32_t error);
VELX_TYPE uint32_t wpclsQueryError();
