// Implements the script function NetDelete.
#include "platform/network/accounts.h"
#include "platform/network/messages.h"
#include "platform/network/shares.h"
#include "rexx/lan/families.h"
#include "rexx/lan/lists.h"
#include "rexx/lan/print_info.h"

namespace lan {

namespace {

template <APIRET (*remove)(Text server, Text name)> void deleteNamed(Call& call) {
    Check(remove(call[1], call[2]));
}
template <const UserList& list> void deleteOne(Call& call) {
    RemoveFromList(list, call[1], call[2], call[3]);
}

// If a user's lists were never initialized, scripts expect an error from clearSelector, but not from
// clearAssignments.
void clearAssignments(Call& call) { ClearList(kLogonList, call[1], call[2]); }
void clearSelector(Call& call) { Check(NetUserSetAppSel(call[1], call[2], {})); }

void deleteApplication(Call& call) { Check(NetAppDel(call[1], call[3], call[2])); }
void deleteMessageName(Call& call) {
    Check(NetMessageNameDel(call[3], call[1], uint16_t(call.Number(2)) != 0));
}
void deleteJob(Call& call) {
    Check(SplDeleteJob(SpoolerOf(call[1]), call[2].c_str(), uint32_t(call.Number(3))));
}
void closeFile(Call& call) { Check(NetFileClose2(call[1], uint32_t(call.Number(2)))); }
void deleteUse(Call& call) { Check(NetUseDel(call[1], call[2], uint16_t(call.Number(3)))); }
void deleteMember(Call& call) { Check(NetGroupDelUser(call[1], call[2], call[3])); }
void deleteLimit(Call& call) { Check(NetDASDDel(call[2], call[1])); }

void deleteAccessEntry(Call& call) {
    Together([&] {
        AccessInfo profile = Get(NetAccessGetInfo, call[1], call[2]);
        std::erase_if(profile.entries, [&](const AccessEntry& entry) { return entry.name == call[3]; });
        Check(NetAccessSetInfo(call[1], profile));
    });
}

constexpr Operation kDeletions[] = {
    {10, 3, 3, kCannotDeleteAccessProfile, deleteNamed<NetAccessDel>},
    {20, 3, 3, kCannotDeleteAlias, deleteNamed<NetAliasDel>},
    {30, 3, 4, kCannotDeleteApplication, deleteApplication},
    {32, 3, 3, kCannotDeleteApplicationFromList, clearSelector},
    {32, 4, 4, kCannotDeleteApplicationFromList, deleteOne<kSelector>},
    {52, 3, 3, kCannotDeleteLogonAssignmentFromList, clearAssignments},
    {52, 4, 4, kCannotDeleteLogonAssignmentFromList, deleteOne<kLogonList>},
    {70, 3, 3, kCannotDeleteGroup, deleteNamed<NetGroupDel>},
    {80, 4, 4, kCannotDeleteMessageName, deleteMessageName},
    {110, 4, 4, kCannotDeletePrintJob, deleteJob},
    {180, 3, 3, kCannotDeleteSession, deleteNamed<NetSessionDel>},
    {190, 3, 3, kCannotStopShare, deleteNamed<NetShareDel>},
    {220, 3, 3, kCannotCloseFile, closeFile},
    {240, 4, 4, kCannotDeleteAccessProfileEntry, deleteAccessEntry},
    {270, 4, 4, kCannotStopUse, deleteUse},
    {280, 3, 3, kCannotDeleteUserFromUas, deleteNamed<NetUserDel>},
    {340, 4, 4, kCannotDeleteUserFromGroup, deleteMember},
    {750, 3, 3, kCannotDeleteDirectoryLimit, deleteLimit},
};

} // namespace

std::string NetDelete(Call& call) { return Dispatch(call, kDeletions, kInvalidOptionForNetDelete); }

} // namespace lan
