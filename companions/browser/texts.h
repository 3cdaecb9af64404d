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
    kTextFailures = 30, // and on, by Download::Failure
};

inline std::string Text(int id) { return platform::LoadText(platform::ProgramModule(), id); }

// With the detail in the place of %s.
inline std::string Text(int id, const std::string& detail) {
    std::string text = Text(id);
    if (const size_t at = text.find("%s"); at != text.npos) text.replace(at, 2, detail);
    return text;
}

} // namespace browser
