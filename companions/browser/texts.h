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
    // The text about a failed download has the number kTextFailures + Download::Failure.
    kTextFailures = 30,
};

// Returns the text `id` with `detail` in place of "%s".
inline std::string Text(int id, std::string_view detail = "") {
    return platform::LoadText(platform::ProgramModule(), id, {detail});
}

} // namespace browser
