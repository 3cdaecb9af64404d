// Starts and ends the plug-in, and provides its function table.
#include "plugins/forms/actions/actions.h"
#include "plugins/forms/base/hooks.h"
#include "plugins/forms/base/names.h"
#include "plugins/forms/fdf/delivery.h"
#include "plugins/forms/fdf/pending.h"
#include "plugins/forms/fillin/annot_handler.h"
#include "plugins/forms/fillin/editing.h"
#include "plugins/forms/fillin/entries.h"
#include "plugins/forms/fillin/text_edit.h"
#include "plugins/forms/frame/frame.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/tool/form_tool.h"
#include "plugins/forms/widgets/kind.h"
#include "plugins/web/support/log.h"
#include "plugins/web/support/plug_in.h"

namespace forms {
namespace {

// Connects the plug-in to the viewer, which calls the functions named in kPlugIn. FormsExportHFTs
// only offers the function table; ProvideTable builds it at the first request, and `table` keeps
// it until DestroyTable. FormsInit registers the menu item, listeners, tools and services, and
// FormsUnload frees what the plug-in still holds.
constexpr int32_t kTableEntries = 22;

// Here the list becomes table entries. A caller that defines HFT_TABLE first, as census.cpp does,
// includes the same list to call the functions through its table.
const HFTEntry kEntries[] = {
#include "plugins/forms/forms_list.h"
};

HFT table;

HFT ProvideTable(HFTServer* server, int32_t version, RTWord) {
    if (version != kFormsTableVersion) return nullptr;
    if (table) return table;
    // kTableEntries does not follow forms_list.h by itself, so check it when that list changes.
    table = HFTNew(server, kTableEntries);
    for (const HFTEntry& entry : kEntries)
        HFTReplaceEntry(table, entry.selector, RTCallbackCreate(gPlugIn.extension, entry.procedure),
                        entry.flags);
    return table;
}

void DestroyTable(HFTServer*, RTWord) {
    if (table) HFTDestroy(table);
    // Lets a later request build a new table instead of returning the destroyed one.
    table = nullptr;
}

RTBool FormsExportHFTs() {
    InternNames(); // another plug-in may call the table before this one is initialized
    return HFTServerNew("Forms", PlugSupCallback(ProvideTable), PlugSupCallback(DestroyTable), 0) != nullptr;
}

RTBool FormsInit() {
    PlugSupOpenLog();
    AddAboutItem();
    FormsRegisterTreeNotifications();
    FormsRegisterFieldActions();
    FormsRegisterAllWidgetTypes();
    RegisterTextEditSelection();
    RegisterEditTracking();
    RegisterFormTool(HostCanEdit());
    RegisterWidgetHandler();
    FormsRegisterDocNotifications();
    RegisterFDFServices();
    RegisterCloseQuestion();
    return true;
}

// The log is closed last, so it is still open while the other parts are freed.
void FormsUnload() {
    FormsPendingFree();
    UnloadFormTool();
    DestroyDocRecords();
    DestroyHookLists();
    PlugSupCloseLog();
}

} // namespace
} // namespace forms

const PlugInDescription kPlugIn = {
    .extensionName = "Forms",
    .name = "VelxForm",
    .stride = 147,
    .languageString = 8,
    .captionString = 9,
    .exportTables = forms::FormsExportHFTs,
    .importReplaceAndRegister = []() -> RTBool { return true; },
    .initialize = forms::FormsInit,
    .unload = forms::FormsUnload,
};
