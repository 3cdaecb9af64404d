#include "rexx/lan/lists.h"

#include "platform/network/accounts.h"
#include "rexx/lan/elements.h"

#include <algorithm>

namespace lan {

void AddToList(const UserList& list, Text server, Text user, const Assignment& entry) {
    Together([&] {
        if (Assignments probe; HasNoLists(list.get(server, user, &probe)))
            Check(NetUserDCDBInit(server, user));
        Assignments entries = Get(list.get, server, user);
        if (entry.name.empty() || std::ranges::count(entries, Upper(entry.name), &Assignment::name)) return;
        entries.push_back(entry);
        Check(list.set(server, user, entries));
    });
}

void RemoveFromList(const UserList& list, Text server, Text user, Text name) {
    Together([&] {
        Assignments entries = Get(list.get, server, user);
        const auto isIt = [&](const Assignment& entry) { return entry.name == Cut(name, kLongestAlias); };
        Require(std::erase_if(entries, isIt) > 0, list.notInList);
        Check(list.set(server, user, entries));
    });
}

void ClearList(const UserList& list, Text server, Text user) {
    if (const APIRET code = list.set(server, user, {}); !HasNoLists(code)) Check(code);
}

std::vector<AccessEntry> EntriesIn(const StemState& stem) {
    constexpr size_t kMostItems = 4096;
    std::vector<AccessEntry> entries;
    const size_t count = stem.Number("count", 0) < 0 ? kMostAccessEntries : stem.Entries("count", kMostItems);
    for (size_t i = 1; i <= count; i++)
        if (const std::string name = stem.getStemValue(Tail(i, "ugname")); !name.empty())
            entries.push_back({name, parsePermissions(stem.getStemValue(Tail(i, "access")))});
    return entries;
}

void MergeIntoProfile(const StemState& stem, Text server, Text resource, Merge how) {
    const std::vector<AccessEntry> items = EntriesIn(stem);
    const std::string audit = how == Merge::WithAudit ? stem.getStemValue("audit") : "";
    bool allFit = true;
    Together([&] {
        AccessInfo profile = Get(NetAccessGetInfo, server, resource);
        std::vector<AccessEntry>& entries = profile.entries;
        Require(how != Merge::AddOnly || entries.size() < kMostAccessEntries, NERR_ACFNoRoom);
        if (!audit.empty()) profile.audit = parseAuditFlags(audit);
        for (const AccessEntry& item : items) {
            if (const auto same = std::ranges::find(entries, item.name, &AccessEntry::name);
                same != entries.end())
                *same = item;
            else if (entries.size() < kMostAccessEntries)
                entries.push_back(item);
            else
                allFit = false;
        }
        if (!items.empty() || !audit.empty()) Check(NetAccessSetInfo(server, profile));
    });
    Require(allFit, NERR_ACFNoRoom);
}

} // namespace lan
