/*
 * Searches folders for objects by class and title. FolderWalk keeps one list of folders, in which
 * those before next_ are done; Step takes the next one, collects its matches and appends its
 * subfolders. A caller that must not wait calls CanStep before each Step, and CanStep may reorder
 * the folders still to come. wpclsFindObjectFirst instead runs the whole walk at once, and
 * wpclsFindObjectNext hands out the stored results in portions.
 */
#include "platform/desktop/pmwp/classes/find.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/look_alikes.h"
#include "platform/desktop/pmwp/workplace/workplace.h"

#include <algorithm>
#include <filesystem>

using namespace platform::desktop;

namespace {

constexpr size_t kMaxFolders = 10'000;

uint32_t classError = 0;

// Success leaves an older error in place, so wpclsQueryError is only meaningful after a search
// call has returned false.
bool Ends(uint32_t error) {
    if (error) classError = error;
    return !error;
}

// Whether `path` is a symbolic link of the host that leads back to a folder above it.
bool LeadsBack(const std::string& path) {
    namespace fs = std::filesystem;
    const fs::path link = platform::HostPath(path).value_or("");
    std::error_code error;
    if (!fs::is_symlink(link, error)) return false;
    // Both paths go up in step: for C:\a\b, the link is compared with the host folders of C:\a and
    // then of C:.
    fs::path hostAbove = link;
    for (std::string above = path; !(above = SplitPath(above).first).empty();)
        if (fs::equivalent(hostAbove = hostAbove.parent_path(), link, error)) return true;
    return false;
}

// Whether a folder is too deep to be searched. A search in thousands of nested folders would take hours.
bool IsTooDeep(WPFolder* folder) {
    constexpr int kMostLevels = 100;
    return std::ranges::count(folder->wpQueryRealName(), '\\') > kMostLevels;
}

} // namespace

bool FolderWalk::HasMore() const { return next_ < std::min(folders_.size(), kMaxFolders); }

// HasMore must be true before this call, because the next folder is read at once.
bool FolderWalk::CanStep() {
    constexpr size_t kMostAsked = 4; // folders at a time; the user may need the drive, too
    const auto next = folders_.begin() + ptrdiff_t(next_);
    const auto isListed = [](const auto& asked) { return asked.second->isListed.load(); };
    const std::string path = (*next)->wpQueryRealName();
    if (!places_.contains(*next) && !IsOnRemoteDrive(path)) return true;
    if (places_.size() < kMostAsked && !places_.contains(*next)) {
        const auto place = places_[*next] = std::make_shared<Place>();
        // The lambda has its own copies of `path` and `place`, so it can still run when the walk
        // is gone. It sets leadsBack first, because isListed tells the walk that the answer is
        // complete.
        const auto listed = [=] {
            place->leadsBack = LeadsBack(path);
            place->isListed = true;
        };
        if (!WhenFolderIsListed(path, listed)) listed(); // the drive has just been taken away
    }
    if (const auto asked = std::ranges::find_if(places_, isListed); asked != places_.end())
        return std::iter_swap(next, std::find(next, folders_.end(), asked->first)), true;
    // No folder is ready. The front one goes to the back, so that the next call can ask about
    // another: A, B, C becomes B, C, A.
    std::rotate(next, next + 1, folders_.end());
    return false;
}

size_t FolderWalk::Step(std::vector<WPObject*>* found) {
    WPFolder* folder = folders_[next_++];
    const auto place = places_.extract(folder);
    // The folder where the search starts is searched even if it is a link that leads back. An
    // inner one is skipped, or the walk would go round in circles.
    const bool isInner = next_ > 1;
    if (isInner && (place ? place.mapped()->leadsBack.load() : LeadsBack(folder->wpQueryRealName())))
        return 0;
    if (place && !LookAtFolder(folder->wpQueryRealName())) hasLeftOut_ = true; // the drive had an error
    const std::vector<WPObject*> content = folder->wpQueryContent();
    for (WPObject* object : content) {
        const auto isItsClass = [&](M_WPObject* each) { return each && object->somIsA(each->somGetName()); };
        if (std::ranges::any_of(classes_, isItsClass) &&
            Matches(titles_, platform::FromUtf8Loosely(platform::ShownUtf8(object->wpQueryTitle()))))
            found->push_back(object);
        auto* inner = dynamic_cast<WPFolder*>(object);
        if (!inSubfolders_ || !inner) continue;
        if (IsTooDeep(inner))
            hasLeftOut_ = true;
        else
            folders_.push_back(inner);
    }
    return content.size();
}

bool wpclsFindObjectFirst(const std::vector<M_WPObject*>& classes, HFIND* search, const std::string& titles,
                          WPFolder* folder, bool inSubfolders, WPObject** objects, uint32_t* count) {
    search->left.clear();
    if (!folder) return *count = 0, Ends(WPERR_INVALID_FOLDER);
    const Awaiting caller({folder->wpQueryRealName()});
    for (FolderWalk walk(classes, titles, folder, inSubfolders); walk.HasMore();) walk.Step(&search->left);
    return wpclsFindObjectNext(search, objects, count);
}

bool wpclsFindObjectNext(HFIND* search, WPObject** objects, uint32_t* count) {
    std::vector<WPObject*>& left = search->left;
    // Objects can have been freed since the previous call.
    std::erase_if(left, [](WPObject* object) { return object->IsFreed(); });
    if (left.empty()) return *count = 0, Ends(WPERR_OBJECT_NOT_FOUND);
    *count = uint32_t(std::min<size_t>(*count, left.size()));
    std::copy_n(left.begin(), *count, objects);
    left.erase(left.begin(), left.begin() + *count);
    // If 5 objects are left and each call has room for 2, the calls give 2, 2 and 1, and only the
    // third returns true.
    return Ends(left.empty() ? 0u : WPERR_BUFFER_TOO_SMALL);
}

void wpclsFindObjectEnd(HFIND* search) { *search = {}; }

void wpclsSetError(uint32_t error) { classError = error; }
uint32_t wpclsQueryError() { return classError; }
