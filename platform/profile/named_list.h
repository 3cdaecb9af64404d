// Items with a name, in the order in which they were added. Finding, adding and removing take the same time
// in a list of any length.
// Internal to platform/profile.
#pragma once

#include <list>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace platform {

template <class Item> class NamedList {
public:
    NamedList() = default;
    NamedList(NamedList&&) = default; // the items keep their addresses, and the index refers to these
    NamedList& operator=(NamedList&&) = default;

    Item* Find(std::string_view name) {
        const auto found = places_.find(name);
        return found == places_.end() ? nullptr : &*found->second;
    }
    const Item* Find(std::string_view name) const { return const_cast<NamedList*>(this)->Find(name); }

    // Returns the item with this name, which is added if there is none.
    Item& At(std::string_view name) {
        if (Item* known = Find(name)) return *known;
        const auto place = items_.insert(items_.end(), Item{std::string(name), {}});
        places_.emplace(place->name, place);
        return *place;
    }

    bool Remove(std::string_view name) {
        const auto found = places_.find(name);
        if (found == places_.end()) return false;
        const auto place = found->second;
        places_.erase(found);
        items_.erase(place);
        return true;
    }

    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }
    const Item& back() const { return items_.back(); }
    bool empty() const { return items_.empty(); }
    size_t size() const { return items_.size(); }

private:
    std::list<Item> items_;
    std::unordered_map<std::string_view, typename std::list<Item>::iterator> places_;
};

} // namespace platform
