// The numbers of strings.txt.
#pragma once

#include "platform/windows/controls/string_table.h"

namespace browser {

enum TextId {
    kTextTitle = 1,
    kTextRefused,
    kTextNoBrowser,
    kTextNoFormData,
    kTextNoScreen,
    kTextContacting = 7,
    kTextLoading,
    kTextDone,
    kTextStopped,
    kTextHandedOn,
    kTextHandedToHelper,
    kTextNotFetched,
    kTextNoPlugIn,
    kTextPlugInFailed,
    kTextUnknownType,
    kTextHelperFailed,
    kTextNoQueue,
    kTextPrintFailed,
    kTextPrinted,
    kTextNotInstalled,
    kTextNoSuchServer,
    kTextNoConnection,
    kTextNoResponse,
    kTextNotProven,
    kTextNotAllowed,
    kTextNoSuchPage,
    kTextServerError,
    kTextNotConfirmed,
    kTextFailures = 30, // and on, by Download::Failure
};

// The detail replaces "%s".
inline std::string Text(int id, std::string_view detail = "") {
    return platform::LoadText(platform::ProgramModule(), id, {detail});
}

} // namespace browser
