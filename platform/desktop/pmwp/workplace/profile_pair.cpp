// Profiles that belong together have the same random mark. The user profile also stores the last number that
// the table of handles has given out. If the table in the system profile has not reached that number, the
// system profile is too old.
#include "platform/desktop/pmwp/workplace/profile_pair.h"

#include "platform/control/bytes.h"
#include "platform/desktop/pmwp/workplace/workplace.h"

#include <random>

namespace platform::desktop {

namespace {

constexpr char kPair[] = "PM_Workplace:Pair", kMark[] = "Mark", kLastHandle[] = "LastHandle";

bool differ = false;

bool DoFit(const Workplace& workplace) {
    const std::string mark = workplace.user.Read(kPair, kMark);
    if (mark != workplace.system.Read(kPair, kMark)) return false;
    const std::string last = workplace.user.Read(kPair, kLastHandle);
    // `last` is the last handle number that is noted in the user profile. If the table of handles in the
    // system profile has not reached this number, the system profile is too old.
    //
    // After the highest number, the table begins again at 1. So the sign of the 16-bit difference shows which
    // number is later.
    return mark.empty() || int16_t(workplace.handles.Last() - ByteReader(last).Number(2)) >= 0;
}

} // namespace

void CheckProfilePair() {
    Workplace& workplace = TheWorkplace();
    const bool isNewUser = workplace.user.Keys(kBaseClasses).empty();
    differ = !isNewUser && !DoFit(workplace);
    if (differ) {
        // The user profile may refer to files by handle numbers that the table in the system profile has not
        // given out yet. New files must not get these numbers. So the table continues after the last number
        // that is noted in the user profile.
        //
        // At the next start, DoFit will find no fault in the numbers any more. So the user profile gets a
        // mark that differs from the mark in the system profile. DoFit then still finds that the two profiles
        // do not belong together.
        const std::string last = workplace.user.Read(kPair, kLastHandle);
        workplace.handles.ContinueAfter(uint16_t(ByteReader(last).Number(2)));
        workplace.user.Write(kPair, kMark, Terminated("differs"));
    } else if (isNewUser || workplace.user.Read(kPair, kMark).empty()) {
        JoinProfiles();
    }
}

bool ProfilesDiffer() { return differ; }

void JoinProfiles() {
    differ = false;
    const std::string mark = Bytes(std::random_device()(), 4) + Bytes(std::random_device()(), 4);
    for (Profile* profile : {&TheWorkplace().system, &TheWorkplace().user})
        profile->Write(kPair, kMark, mark);
}

void NoteLastHandle() {
    Workplace& workplace = TheWorkplace();
    if (!differ && !workplace.user.Read(kPair, kMark).empty())
        workplace.user.Write(kPair, kLastHandle, Bytes(workplace.handles.Last(), 2));
}

} // namespace platform::desktop
