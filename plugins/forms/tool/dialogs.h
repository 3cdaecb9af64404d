// The plug-in's dialogs.
#pragma once

#include "plugins/forms/actions/actions.h"

namespace forms {

enum class FileChoice { Form, DataToImport, DataToExport };
RTPathPtr FormsFileDialog(FileChoice choice); // null if canceled

// Returns the path of a file in the current directory, or null if there is none, or if `name` is a path or a
// pattern.
RTPathPtr FindInCurrentDirectory(const std::string& name);

struct FormsWidgetProps;
struct PageRange {
    int32_t first, last; // The first page of a document has the number 0.
};
struct HideSettings {
    std::string fieldName; // in the platform's encoding
    bool hide;
    friend bool operator==(const HideSettings&, const HideSettings&) = default;
};

// The dialogs of a program that can edit forms. Each returns whether the user has confirmed the new settings.
// The viewer has no such dialogs, which counts as canceled.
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
