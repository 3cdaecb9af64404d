// By itself, a document can only go to another place inside itself and change what it shows. After a click,
// it can do what the link or button says. Most things are allowed only once for each click: a chain of
// actions with 900 addresses opens one of them.
//
// A document from the web never reads files or starts programs on this machine. No document can use the
// clipboard, which belongs to the user alone.
#include "viewer/app/gate.h"

#include "docmodel/docmodel_api.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/web_server.h"
#include "support/files/file.h"
#include "support/memory.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/cause.h"
#include "viewer/base/idle.h"
#include "viewer/base/quoted.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc_record.h"

#include <algorithm>

namespace viewer {
namespace {

enum Times { kNever, kOnce, kAnyTimes };

struct Rule {
    UIActionEffect effect;
    Times perClick, perClickFromWeb;
    TextId blocked; // the message for the user
};
constexpr Rule kRules[] = {
    {kEffectUnknown, kAnyTimes, kAnyTimes, kTextBlockedRun},
    {kEffectCommand, kOnce, kOnce, kTextBlockedRun},
    {kEffectOpens, kOnce, kOnce, kTextBlockedOpen},
    {kEffectStarts, kOnce, kNever, kTextBlockedOpen},
    {kEffectSends, kOnce, kOnce, kTextBlockedSend},
    {kEffectReads, kAnyTimes, kNever, kTextBlockedRead},
    {kEffectClipboard, kNever, kNever, kTextBlockedClipboard},
};

const Rule& RuleFor(UIActionEffect effect) {
    const auto rule = std::ranges::find(kRules, effect, &Rule::effect);
    return rule == std::end(kRules) ? kRules[0] : *rule;
}

// --- Servers ---------------------------------------------------------------------------------

std::string AddressOf(UIDoc* doc) {
    RTFile* file = PDDocGetFile(doc->pdDoc);
    if (!file) return "";
    const RTFileSys* fileSys = RTFileGetFileSys(file);
    const RTPathPtr path(RTFileAcquirePathName(file), {fileSys});
    const RTBlock<char> text(RTFileSysDIPathFromPath(fileSys, path.get(), nullptr));
    return text ? text.get() : "";
}

// Whether `target` is a web address in which ServerOf finds no valid server. A document can't send data to
// such an address. Different programs could read the address differently, so the user could not know which
// server would receive the data.
bool IsUnclear(const std::string& target) {
    return platform::InLowerCase(target).starts_with("http") && platform::ServerOf(target).empty();
}

// Returns whether data from `doc` may be sent to `target`. The user is asked if `target` is not on the
// document's web server, or if the document came over an encrypted connection and the data would be sent
// without encryption. The question shows the complete name of the server, because the end of the name tells
// who owns it.
bool MaySend(UIDoc* doc, const std::string& target) {
    const std::string own = AddressOf(doc), server = platform::ServerOf(target);
    if (platform::IsSameServer(own, target)) return true;
    const bool lacksEncryption = server == platform::ServerOf(own);
    // An alias is a code such as "~OJ0OGRU0", and a message box shows the character or text for which it
    // stands. An address can contain such a code. The user would then see another address than the one to
    // which the data is sent. TextShownAs makes the message box show the code itself.
    const std::string receiver = server.empty() ? '"' + platform::TextShownAs(OneLine(target)) + '"'
                                                : '"' + (lacksEncryption ? "http://" + server : server) + '"';
    const std::string question = Format(Text(kTextSendElsewhere), {receiver});
    return UIDocAlert(doc, kAlertCaution, question.c_str(), Text(kTextSend).c_str(),
                      Text(kTextDoNotSend).c_str(), nullptr, false) == 1;
}

// --- The status row ----------------------------------------------------------------------------

// Shows in the status row what was blocked. This runs at idle time, because the changes of page and layout
// while a document opens would clear the row.
void ShowBlocked(RTWord clientData) {
    auto* doc = reinterpret_cast<UIDoc*>(clientData);
    if (IsOpenDoc(doc)) UIDocSetStatusPanel(doc, doc->blocked.c_str(), nullptr, 0, 0);
}

void Report(UIDoc* doc, const Rule& rule, const std::string& target) {
    doc->blocked = Format(Text(rule.blocked), {Quoted(platform::ShownAddress(target))});
    if (!IsIdleProcRegistered(ShowBlocked, reinterpret_cast<RTWord>(doc)))
        UIAppRegisterDelayedProc(ShowBlocked, reinterpret_cast<RTWord>(doc), 0);
}

bool Permits(UIDoc* doc, const Rule& rule, const std::string& target) {
    ByUser* user = ByUser::Current();
    const Times times = !user ? kNever : IsFromWeb(doc) ? rule.perClickFromWeb : rule.perClick;
    if (times != kOnce) return times == kAnyTimes;
    // The effect is allowed only once for each click. Two different commands count as different effects, so
    // that a button in the document can run both.
    return user->Spend(std::to_string(rule.effect) + (rule.effect == kEffectCommand ? target : ""));
}

} // namespace

bool IsFromWeb(UIDoc* doc) {
    RTFile* file = PDDocGetFile(doc->pdDoc);
    return file && RTFileGetFileSys(file) != RTGetDefaultFileSys();
}

bool GateOpens(UIDoc* doc, UIActionEffect effect, const std::string& target) {
    if (effect == kEffectInside) return true;
    const Rule& rule = RuleFor(effect);
    if (!Permits(doc, rule, target)) return Report(doc, rule, target), false;
    if (effect != kEffectSends) return true;
    return IsUnclear(target) ? Report(doc, rule, target), false : MaySend(doc, target);
}

} // namespace viewer
