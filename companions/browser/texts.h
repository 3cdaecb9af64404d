// The identifiers of the browser's texts in strings.txt.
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
    // Add the value of Download::Failure to this number to get the text about a failed download.
    kTextFailures = 30,
};

// Loads the text `id`, and replaces "%s" in it by `detail`.
inline std::string Text(int id, std::string_view detail = "") {
    return platform::LoadText(platform::ProgramModule(), id, {detail});
}

} // namespace browser
