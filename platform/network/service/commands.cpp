// The commands that an administrator can run on the server. They only return information.
#include "platform/network/service/shared.h"

namespace platform::network {

namespace {

template <APIRET (*list)(Text, Names*)> Names NamesFrom() {
    Names names;
    Check(list("", &names));
    return names;
}

Names Uses() {
    std::vector<UseInfo> uses;
    Check(NetUseEnum("", &uses));
    Names lines;
    for (const UseInfo& use : uses) lines.push_back(use.local + '\t' + use.remote);
    return lines;
}

Names Sessions() {
    std::vector<SessionInfo> sessions;
    Check(NetSessionEnum("", &sessions));
    Names lines;
    for (const SessionInfo& session : sessions)
        lines.push_back("\\\\" + session.computer + '\t' + session.user);
    return lines;
}

Names Files() {
    std::vector<FileInfo> files;
    Check(NetFileEnum2("", "", "", 0, &files));
    Names lines;
    for (const FileInfo& file : files)
        lines.push_back(std::to_string(file.id) + '\t' + file.path + '\t' + file.user);
    return lines;
}

constexpr struct {
    const char* word; // the word that follows NET
    Names (*lines)();
} kCommands[] = {
    {"USER", NamesFrom<NetUserEnum>},
    {"GROUP", NamesFrom<NetGroupEnum>},
    {"SHARE", NamesFrom<NetShareEnum>},
    {"START", NamesFrom<NetServiceEnum>},
    {"NAME", NamesFrom<NetMessageNameEnum>},
    {"USE", Uses},
    {"SESSION", Sessions},
    {"FILE", Files},
};

} // namespace

APIRET NetServerAdminCommand(Text server, Text command, CommandResult* result) {
    return Change(server, [&](Store& store) {
        store.Need(kAdministratorsOnly);
        const auto found = std::ranges::find_if(kCommands, [&](const auto& known) {
            return Words(command) == Names{"NET", known.word};
        });
        Require(found != std::end(kCommands), ERROR_NOT_SUPPORTED);
        *result = {};
        for (Text line : found->lines()) result->output += line + "\r\n";
    });
}

} // namespace platform::network
