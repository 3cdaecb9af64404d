// The table of the codes of NetGetInfo.
#include "rexx/lan/families.h"
#include "rexx/lan/print_info.h"
#include "rexx/lan/readers.h"

namespace lan {

namespace {

constexpr size_t kAny = SIZE_MAX;

void readDevice(Call& call) { readPrintDevice(call.stem, call[2], call[3]); }
void readJob(Call& call) { readPrintJob(call.stem, call[2], call[3], uint32_t(call.Number(4))); }
void readQueue(Call& call) { readPrintQueue(call.stem, call[2], call[3]); }

constexpr Query kObjects[] = {
    {10, 4, 4, kCannotGetAccessInfo, readAccessProfile},
    {12, 5, 5, kCannotGetUserAccessPermissionInfo, readUserPermissions},
    {20, 4, 4, kNetGetInfoCannotGetAlias, readAlias},
    {30, 4, 5, kNetGetInfoCannotGetApplication, readApplication},
    {32, 4, 4, kCannotGetUserApplicationSelectorInfo, readAppSelector},
    {40, 4, 4, kCannotGetConnectionInfo, listConnections},
    {50, 2, 3, kCannotGetLoggedOnUserInfo, readLoggedOnUsers},
    {52, 4, 4, kCannotGetLogonAssignmentInfo, readLogonAssignments},
    {60, 4, 4, kCannotGetFileInfo, readOpenFile},
    {70, 4, 4, kCannotGetGroupInfo, readGroup},
    {80, 4, 4, kCannotGetMessageNameInfo, readMessageName},
    {90, 4, 4, kCannotGetNetBIOSInfo, readNetBios},
    {100, 4, 4, kCannotGetPrintDeviceInfo, readDevice},
    {110, 5, 5, kCannotGetPrintJobInfo, readJob},
    {120, 4, 4, kCannotGetPrintQueueInfo, readQueue},
    {130, 4, 4, kCannotGetCharacterDeviceInfo, readCharDevice},
    {140, 5, 5, kCannotGetCharacterDeviceQueueInfo, readCharDeviceQueue},
    {160, 3, 3, kCannotGetServerInfo, readServer},
    {170, 4, 4, kCannotGetServiceInfo, readService},
    {180, 4, 4, kCannotGetSessionInfo, readSession},
    {190, 4, 4, kCannotGetShareInfo, readShare},
    {195, 3, 5, kCannotGetStatistics, readStatistics},
    {210, 3, 3, kCannotGetShareCheckInfo, readShareCheck, Count::Unset},
    {270, 4, 4, kCannotGetUseInfo, readUse},
    {280, 4, 4, kCannotGetUserInfo, readUser},
    {300, 2, kAny, kCannotListPrinterPorts, listPorts},
    {310, 2, kAny, kCannotListPrinterDrivers, listDrivers},
    {320, 2, kAny, kCannotListPrinterQueueProcessors, listQueueProcessors},
    {330, 4, 4, kCannotGetUserGroupsInfo, listGroupsOfUser},
    {340, 4, 4, kCannotGetGroupUsersInfo, readGroupUsers},
    {350, 3, 3, kCannotGetWorkstationInfo, readWorkstation},
    {360, 3, 3, kCannotGetUserModalsInfo, readUserModals},
    {370, 3, 3, kCannotGetServerModalsInfo, readServerRole},
    {410, 4, 4, kCannotFindAddress, readNameAddress},
    {550, 3, 3, kCannotGetMessageLogFileInfo, readMessageLog, Count::Unset},
    {750, 3, 3, kCannotGetDirectoryLimitInfo, readDirLimit, Count::Unset},
};

} // namespace

std::string NetGetInfo(Call& call) {
    if (call[0].empty() || call[1].empty()) throw IncorrectCall();
    return Dispatch(call, kObjects, kInvalidOptionForNetGetInfo);
}

} // namespace lan
