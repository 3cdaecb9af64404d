// Implements NetGetInfo for shares, sessions, files, uses and devices, and the script function GetShareInfo.
#include "platform/network/messages.h"
#include "rexx/lan/meanings.h"
#include "rexx/lan/readers.h"

namespace lan {

namespace {

// Answers script queries about who is logged on, open files, message names, character devices,
// sessions, shares and uses. The tables name the stem elements and choose how each member is
// shown, often with a text in place of an empty or special value. The readers query one object, or
// a list for logged-on users, and write it to the stem through a table. The share check also takes
// input from the stem, and GetShareInfo, a script function of its own, turns the outcome into a
// result text.
constexpr Element<LogonInfo> kLogon[] = {
    {"eff_name", &LogonInfo::user},
    {"computer", &LogonInfo::computer, Or<kNone>},
    {"full_name", &LogonInfo::fullName, Or<kNone>},
    {"usrcomment", &LogonInfo::comment, Or<kNone>},
    {"logon_time", &LogonInfo::time, Date},
};

// Each letter stands for one access bit. A file with none of the three bits yields no letters, and
// the "permissions" element then shows the text for unknown.
constexpr Letter kOpenModes[] = {{'R', ACCESS_READ}, {'W', ACCESS_WRITE}, {'C', ACCESS_CREATE}};
constexpr Element<FileInfo> kFile[] = {
    {"id", &FileInfo::id},
    {"permissions",
     [](const FileInfo& file) { return Or<kUnknown>(LettersOf(kOpenModes, file.permissions)); }},
    {"num_locks", &FileInfo::locks},
    {"pathname", &FileInfo::path},
    {"username", &FileInfo::user},
};

constexpr Meaning kForwarding[] = {{MSGNAME_NOT_FORWARDED, kNotForwarded},
                                   {MSGNAME_FORWARDED_TO, kForwardedToRemoteComputer},
                                   {MSGNAME_FORWARDED_FROM, kForwardedFromRemoteComputer}};
constexpr Element<MessageName> kMessageName[] = {
    {"name", &MessageName::name},
    {"forward_flag", &MessageName::forwarding, Named<kForwarding>},
    {"forward", &MessageName::forward, Or<kNotApplicable>},
};

// The constants are bit masks, so 2 and 4 can occur together: 6 gives the open text followed by
// the error text, and 4 gives idle followed by the error text. Other bits are ignored.
std::string CharDeviceStatus(const Value& status) {
    enum { kIsOpen = 2, kHasError = 4 };
    return getMessage(status.number & kIsOpen ? kOpen : kIdle) +
           (status.number & kHasError ? getMessage(kInError) : "");
}

constexpr Element<CharDevInfo> kCharDevice[] = {
    {"dev", &CharDevInfo::name},
    {"status", &CharDevInfo::status, CharDeviceStatus},
    {"username", &CharDevInfo::user, Or<kNone>},
    {"time", &CharDevInfo::time},
};

// In "numahead", kNoLimit16 marks an empty queue and is not a count, so it is replaced by a text.
constexpr Element<CharDevQInfo> kCharDeviceQueue[] = {
    {"dev", &CharDevQInfo::name},
    {"priority", &CharDevQInfo::priority},
    {"devs", &CharDevQInfo::devices, Or<kNone>},
    {"numusers", &CharDevQInfo::users},
    {"numahead", &CharDevQInfo::ahead, Unless<kNoLimit16, kNoRequestsInQueue>},
};

// Joins the texts of the flags that are set. A session with neither flag gives an empty text,
// which Or turns into the one for unknown.
std::string SessionFlags(const Value& flags) {
    return Or<kUnknown>((flags.number & SESS_GUEST ? getMessage(kUsingGuestAccount) : "") +
                        (flags.number & SESS_NOENCRYPTION ? getMessage(kWithoutPasswordEncryption) : ""));
}

constexpr Element<SessionInfo> kSession[] = {
    {"cname", &SessionInfo::computer},         {"username", &SessionInfo::user},
    {"num_conns", &SessionInfo::connections},  {"num_opens", &SessionInfo::opens},
    {"num_users", &SessionInfo::users},        {"time", &SessionInfo::time},
    {"idle_time", &SessionInfo::idleTime},     {"user_flags", &SessionInfo::flags, SessionFlags},
    {"cltype_name", &SessionInfo::clientType},
};

constexpr Element<ShareInfo> kShare[] = {
    {"netname", &ShareInfo::name},
    {"type", &ShareInfo::type, Named<kShareTypes>},
    {"remark", &ShareInfo::remark, Or<kNone>},
    {"max_uses", &ShareInfo::maxUses, Unless<kNoLimit16, kUnlimited>},
    {"permissions", &ShareInfo::permissions},
    {"current_uses", &ShareInfo::currentUses},
    {"path", &ShareInfo::path, Or<kNone>},
};

// Used by GetShareInfo. Unlike kShare it has no name or permissions, and it writes "max_uses" as
// the bare number even when that is the marker for unlimited.
constexpr Element<ShareInfo> kShareInShort[] = {
    {"type", &ShareInfo::type, Named<kShareTypes>},
    {"remark", &ShareInfo::remark, Or<kNone>},
    {"max_uses", &ShareInfo::maxUses},
    {"current_uses", &ShareInfo::currentUses},
    {"path", &ShareInfo::path, Or<kNone>},
};

// The password element exists for scripts that expect it, but its text is fixed and the structure
// is not consulted. A use without a local device name is shown as a UNC connection.
constexpr Element<UseInfo> kUse[] = {
    {"local", &UseInfo::local, Or<kUncConnection>},
    {"remote", &UseInfo::remote, Or<kNone>},
    {"password", [](const UseInfo&) { return getMessage(kNotApplicable); }},
    {"status", &UseInfo::status, Named<kUseStates>},
    {"asg_type", &UseInfo::type, Named<kUseTypes>},
    {"refcount", &UseInfo::openFiles},
    {"usecount", &UseInfo::uses},
};

} // namespace

void readLoggedOnUsers(Call& call) {
    WriteEntries(call.stem, "num_entries", kLogon, Get(NetLogonEnum, call[2]));
}
// An open file is identified by its number, so argument 3 is converted instead of being passed as
// a name.
void readOpenFile(Call& call) {
    WriteNamed(call.stem, kFile, Get(NetFileGetInfo2, call[2], uint32_t(call.Number(3))));
}
void readMessageName(Call& call) {
    WriteNamed(call.stem, kMessageName, Get(NetMessageNameGetInfo, call[2], call[3]));
}
void readCharDevice(Call& call) {
    WriteNamed(call.stem, kCharDevice, Get(NetCharDevGetInfo, call[2], call[3]));
}

void readCharDeviceQueue(Call& call) {
    WriteNamed(call.stem, kCharDeviceQueue, Get(NetCharDevQGetInfo, call[2], call[3], call[4]));
}

void readSession(Call& call) { WriteNamed(call.stem, kSession, Get(NetSessionGetInfo, call[2], call[3])); }
void readShare(Call& call) { WriteNamed(call.stem, kShare, Get(NetShareGetInfo, call[2], call[3])); }
void readUse(Call& call) { WriteNamed(call.stem, kUse, Get(NetUseGetInfo, call[2], call[3])); }

// The device name is read from the stem element "devicename", not from the arguments, so the
// script must set it before the call. The answer goes into the same stem.
void readShareCheck(Call& call) {
    const std::string device = Cut(call.stem.getStemValue("devicename"), kLongestAlias);
    // An empty name is refused before the network is asked.
    Require(!device.empty(), ERROR_INVALID_PARAMETER);
    call.stem.Set("type", TextOf(kShareTypes, Get(NetShareCheck, call[2], device)));
}

// There is no code argument here, so the server is argument 0 and the share argument 1, unlike in
// the readers above. The work is wrapped in a lambda because Counted has to run it to obtain the
// code that ResultOf turns into the answer.
std::string GetShareInfo(Call& call) {
    const auto read = [&] { WriteNamed(call.stem, kShareInShort, Get(NetShareGetInfo, call[0], call[1])); };
    return ResultOf(Counted(call.stem, read), kErrorRunningNetShareGetInfo);
}

} // namespace lan
