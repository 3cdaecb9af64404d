// Implements NetMisc, the script function for operations other than listing, reading, adding, changing and
// deleting objects.
#include "platform/network/access.h"
#include "platform/network/accounts.h"
#include "platform/network/domain.h"
#include "platform/network/logs.h"
#include "platform/network/messages.h"
#include "platform/network/server.h"
#include "rexx/lan/families.h"
#include "rexx/lan/readers.h"

namespace lan {

namespace {

void checkAccess(Call& call) {
    const std::string access = call.stem.getStemValue("access");
    Require(!access.empty(), ERROR_INVALID_PARAMETER);
    uint16_t result = kNoLimit16;
    const APIRET code = NetAccessCheck(call[2], call[3], parsePermissions(access), &result);
    call.stem.Set("return", Plain(result));
    Check(code);
}

constexpr Element<Validation> kValidation[] = {{"code", &Validation::code}, {"priv", &Validation::privilege}};

void validateUser(Call& call) {
    WriteNamed(call.stem, kValidation, Get(NetUserValidate2, call[4], call[2], OriginalOf(call[3])));
}

void nameController(Call& call) {
    std::string name;
    const APIRET code = NetGetDCName(call[2], call[1], &name);
    throw Answer{Plain(code) + ' ' + name};
}

void applyAccess(Call& call) {
    std::string failed;
    const APIRET code = NetAccessApply(call[2], call[3], &failed);
    call.stem.Set("error_code", Plain(code));
    call.stem.Set("error_buf", failed.empty() ? "  " : failed);
    Check(code);
}

void sendText(Call& call) { Check(NetMessageBufferSend(call[3], call[2], call[1])); }
void sendFile(Call& call) { Check(NetMessageFileSend(call[3], call[2], call[1])); }
void forward(Call& call) { Check(NetMessageNameFwd(call[4], call[1], call[3], call.Number(2) != 0)); }

template <APIRET (*operation)(Text, Text)> void serverFirst(Call& call) {
    Check(operation(call[1], call[2]));
}
template <APIRET (*operation)(Text, Text)> void serverLast(Call& call) { Check(operation(call[2], call[1])); }

// Writes an entry to the error log. The texts of the entry are in the elements STRING.n or n.STRING.
void writeErrorLog(Call& call) {
    constexpr size_t kLongestComponent = 15;
    constexpr uint32_t kMostData = 256;
    const StemState& stem = call.stem;
    Names strings(stem.Entries("nstrings", kNoLimit16));
    for (size_t i = 1; std::string & text : strings) {
        text = stem.getStemValue("string." + std::to_string(i));
        if (text.empty()) text = stem.getStemValue(Tail(i, "string"));
        text = text.empty() ? "REXX" : Cut(text, kLongestPath);
        i++;
    }
    std::string data = stem.getStemData("rawdata");
    data.resize(std::min(uint32_t(stem.Number("rawlength", 0)), kMostData));
    const std::string component = Cut(stem.getStemValue("component"), kLongestComponent);
    Check(NetErrorLogWrite(uint16_t(stem.Number("errcode", ERROR_INVALID_PARAMETER)),
                           component.empty() ? "REXX_PROCEDURE" : component, strings, data));
}

Transfer TransferOf(Call& call, const char* flags) {
    constexpr int32_t kUsualFlags = 2;
    return {call[1], call[2], uint16_t(call.stem.Number("openflags", Transfer().openFlags)),
            uint16_t(call.stem.Number(flags, kUsualFlags))};
}

void copyFiles(Call& call) {
    call.stem.setStemNamed(Plain(Get(NetRemoteCopy, TransferOf(call, "copyflags"))), "ci_num_copied");
    call.stem.setStemNamed(getMessage(kCopyCompletedSuccessfully), "ci_err_buf");
}

void moveFiles(Call& call) {
    call.stem.setStemNamed(Plain(Get(NetRemoteMove, TransferOf(call, "moveflags"))), "mi_num_moved");
    call.stem.setStemNamed(getMessage(kMoveCompletedSuccessfully), "mi_err_buf");
}

constexpr Element<TimeOfDay> kTime[] = {
    {"tod_elapsedt", &TimeOfDay::elapsed},
    {"tod_msecs", &TimeOfDay::milliseconds},
    {"tod_hours", &TimeOfDay::hours},
    {"tod_mins", &TimeOfDay::minutes},
    {"tod_secs", &TimeOfDay::seconds},
    {"tod_hunds", &TimeOfDay::hundredths},
    {"tod_timezone", [](const TimeOfDay& time) { return std::to_string(int16_t(time.timeZone)); }},
    {"tod_tinterval", &TimeOfDay::interval},
    {"tod_day", &TimeOfDay::day},
    {"tod_month", &TimeOfDay::month},
    {"tod_year", &TimeOfDay::year},
    {"tod_weekday", &TimeOfDay::weekday},
};

void tellTime(Call& call) { WriteNamed(call.stem, kTime, Get(NetRemoteTOD, call[2])); }

void runCommand(Call& call) {
    constexpr size_t kMostReturned = 4095;
    const CommandResult result = Get(NetServerAdminCommand, call[2], call[1]);
    call.stem.setStemNamed(Plain(std::min(result.output.size(), kMostReturned)), "returned");
    call.stem.setStemNamed(Plain(std::min<size_t>(result.output.size(), kNoLimit16)), "available");
    call.stem.setStemNamed(Plain(result.exitCode), "exitCode");
    call.stem.setStemNamed(result.output, "output");
}

constexpr Element<DirRoom> kRoom[] = {
    {"path", &DirRoom::path}, {"avail", &DirRoom::available}, {"usage", &DirRoom::usage}};

void checkLimit(Call& call) {
    WriteNamed(call.stem, kRoom,
               Get(NetDASDCheck, call[2], Cut(call.stem.getStemValue("DirPath"), kLongestPath)));
}

void controlLimits(Call& call) {
    const std::string drive = call.stem.getStemValue("Drive");
    Check(NetDASDCtl(call[2], uint8_t(call.stem.Number("CtlFlag", DASD_CTL_ENABLE)),
                     drive.empty() ? 'C' : drive[0]));
}

constexpr Operation kOperations[] = {
    {420, 4, 4, kCannotCheckAccessRightsToResource, checkAccess, Stem::Second},
    {500, 5, 5, kCannotPerformUserValidate2, validateUser, Stem::SecondAfterCount},
    {510, 3, 3, kCannotGetDomainControllerName, nameController},
    {520, 4, 4, kCannotApplyAccessRightsToResource, applyAccess, Stem::Second},
    {530, 4, 4, kCannotSendMessageBuffer, sendText},
    {540, 4, 4, kCannotSendMessageBuffer, sendFile},
    {560, 5, 5, kCannotDoForwardMessageName, forward},
    {570, 3, 3, kCannotDoUnForwardMessageName, serverLast<NetMessageNameUnFwd>},
    {580, 3, 3, kCannotClearAuditLog, serverFirst<NetAuditClear>},
    {590, 3, 3, kCannotReadFromAuditLog, readAuditLog, Stem::Second},
    {640, 3, 3, kCannotClearErrorLog, serverFirst<NetErrorLogClear>},
    {650, 3, 3, kCannotReadFromErrorLog, readErrorLog, Stem::Second},
    {660, 2, 2, kCannotWriteToErrorLog, writeErrorLog, Stem::Second},
    {670, 4, 4, kCannotDoRemoteCopy, copyFiles, Stem::Last, Count::Set},
    {690, 4, 4, kCannotDoRemoteMove, moveFiles, Stem::Last, Count::Set},
    {700, 3, 3, kCannotGetRemoteTimeOfDay, tellTime, Stem::Second, Count::Set},
    {710, 4, 4, kCannotExecuteRemoteAdministratorCommand, runCommand, Stem::Last, Count::Set},
    {720, 3, 3, kCannotInitializeDcdbFiles, serverLast<NetUserDCDBInit>},
    {730, 3, 3, kCannotCheckDirectoryLimit, checkLimit, Stem::Second},
    {740, 3, 3, kCannotCompleteDirectoryLimitControl, controlLimits, Stem::Second},
};

} // namespace

std::string NetMisc(Call& call) { return Dispatch(call, kOperations, kInvalidOptionForNetMisc); }

} // namespace lan
