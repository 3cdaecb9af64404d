// The plug-in's dialogs.
#pragma once

#include "plugins/forms/actions/actions.h"

namespace forms {

enum class FileChoice { Form, DataToImport, DataToExport };
RTPathPtr FormsFileDialog(FileChoice choice); // null if canceled

// Null unless there is a file of just that name, which must be neither a path nor a pattern.
RTPathPtr FindInCurrentDirectory(const std::string& name);

struct FormsWidgetProps;
struct PageRange {
    int32_t first, last; // from 0
};
struct HideSettings {
    std::string fieldName; // host text
    bool hide;
    friend bool operator==(const HideSettings&, const HideSettings&) = default;
};

// The dialogs of a product that edits forms. Each changes what it is given, and returns whether the user has
// confirmed that. The viewer has none of them, and a missing one counts as canceled.
struct EditingDialogs {
    bool (*properties)(UIDoc* doc, FormsWidgetProps& properties, LumObj annot, bool isNew) = nullptr;
    bool (*duplicateOnPages)(UIDoc* doc, PageRange& range) = nullptr;
    bool (*resetFields)(UIDoc* doc, FieldChoice& choice) = nullptr;
    bool (*submitSettings)(UIDoc* doc, SubmitSettings& settings) = nullptr;
    bool (*showOrHide)(UIDoc* doc, HideSettings& settings) = nullptr;
    bool (*pageActions)(UIDoc* doc, PDPage* page) = nullptr;
};
inline EditingDialogs gEditingDialogs;

template <class Dialog, class... Arguments> bool Confirmed(Dialog* dialog, Arguments&&... arguments) {
    return dialog && dialog(arguments...);
}

} // namespace forms
