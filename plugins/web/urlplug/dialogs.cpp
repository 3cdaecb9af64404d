/*
 * Lets the user change the settings, enter a URL or a base address, and choose pages. Init fills
 * the controls, and OK reads them back and closes the dialog with Dismiss. The dialogs with a
 * result keep it in a public member, which the function at the end of the file returns only if
 * RunModal succeeds. The preferences dialog writes to the shared `settings` instead, and does so
 * only in OK. An OK that returns before Dismiss leaves the dialog open.
 */
#include "plugins/web/urlplug/dialogs.h"

#include "platform/windows/controls/lists/list_box.h"
#include "plugins/web/support/dialog.h"
#include "plugins/web/support/preferences.h"
#include "plugins/web/support/resources.h"
#include "plugins/web/support/windows.h"
#include "plugins/web/urlplug/commands.h"
#include "plugins/web/urlplug/drivers.h"
#include "plugins/web/urlplug/settings.h"
#include "plugins/web/urlplug/texts.h"

namespace urlplug {
namespace {

class PrefsDialog : public PlugSupDialog {
public:
    PrefsDialog() : PlugSupDialog(1004) {}

private:
    // The numbers count up from 1101 and must match the dialog's resource. A new entry in the
    // middle would shift all later ones.
    enum : uint32_t {
        kLinkInfo = 1101,
        kToolButton,
        kProgress,
        kProgram,
        kBrowse,
        kDriverLabel,
        kDriver,
        kOptions
    };

    void Init() override {
        // Row i stands for LinkInfo(i), and OK converts the row back in the same way. So the texts
        // must follow each other in the order of the enumeration, with Never as the last value.
        for (int i = 0; i <= int(LinkInfo::Never); i++)
            Item(kLinkInfo).Append(PlugSupLoadString(kTextFirstLinkInfo + i));
        Item(kLinkInfo).Select(int(settings.linkInfo));
        Item(kToolButton).Check(settings.toolButton);
        Item(kProgress).Check(settings.progressDialog);
        Item(kProgram).SetText(BrowserProgram());

        for (const NetJumpDriver& driver : Drivers())
            if (driver.procs->type == kNetJumpOrdinary) Item(kDriver).Append(driver.name);
        for (uint32_t id : {kDriverLabel, kDriver}) Item(id).Enable(Item(kDriver).Count() > 0);
        // The saved name may be empty or belong to a driver that is not registered now.
        if (!SelectDriver(settings.driver)) SelectDriver(PlugSupLoadString(kTextStandardDriver));
    }

    void ListSelect(int, uint32_t id) override {
        if (id == kDriver) EnableOptions();
    }

    void Command(uint32_t id) override {
        if (id == kBrowse) Browse();
        if (id == kOptions && ChosenDriver()) ChosenDriver()->Call(&NetJumpDriverProcs::configure);
    }

    void OK() override {
        settings.linkInfo = LinkInfo(Item(kLinkInfo).Selection().value_or(0));
        settings.toolButton = Item(kToolButton).Checked();
        settings.progressDialog = Item(kProgress).Checked();
        // The field was filled from BrowserProgram(), so only a text that differs from it counts
        // as the user's choice.
        if (Item(kProgram).Text() != BrowserProgram()) settings.application = Item(kProgram).Text();
        settings.driver = Item(kDriver).Text();
        // Saved before the driver changes, so that an error in the new driver's activation can't
        // lose the settings.
        NetJumpSavePrefs();
        NetJumpShowToolButton(settings.toolButton);
        // Without a chosen driver, the current one stays. Passing on the null from ChosenDriver()
        // would remove it.
        if (!settings.driver.empty()) NetJumpSetCurrentDriver(ChosenDriver());
        Dismiss(DID_OK);
    }

    void Browse() {
        const auto program = PlugSupFileDialog(Window(), PlugSupLoadString(kTextLocateBrowser), "EXE");
        if (!program) return;
        Item(kProgram).SetText(*program);
        // If no driver claims the program, the selection stays as it is.
        if (const NetJumpDriver* driver = NetJumpFindDriverForApplication(*program))
            SelectDriver(driver->name);
    }

    bool SelectDriver(const std::string& name) {
        const bool found = !name.empty() && PlugSupSelectListItem(Item(kDriver).Window(), LIT_FIRST, name);
        // Runs even if the name was not found, so that the button for options fits whatever is
        // selected.
        EnableOptions();
        return found;
    }

    const NetJumpDriver* ChosenDriver() const { return NetJumpFindDriverByName(Item(kDriver).Text()); }
    void EnableOptions() const { Item(kOptions).Enable(ChosenDriver() && ChosenDriver()->procs->configure); }
};

// The dialogs "Open URL" and "Edit URL". Only "Edit URL" has a check box, for image maps.
class URLDialog : public PlugSupDialog {
public:
    // The values are also the numbers of the dialogs, which the constructor passes to
    // PlugSupDialog.
    enum Kind { kOpen = 1003, kEdit = 1007 };
    URLDialog(Kind kind, UIDoc* doc, Target start)
        : PlugSupDialog(kind), target(std::move(start)), kind_(kind), base_(NetJumpGetDocBase(doc)) {}

    Target target;

private:
    enum : uint32_t { kIsMap = 1010, kOpenField = 1013, kEditField, kBase, kBaseLabel };
    uint32_t Field() const { return kind_ == kOpen ? kOpenField : kEditField; }

    void Init() override {
        for (const std::string& url : RememberedURLs()) Item(Field()).Append(url);
        Item(Field()).SetText(target.uri);
        Item(kBase).SetText(base_.value_or(""));
        Item(kBaseLabel).Enable(base_.has_value());
        if (kind_ != kEdit) return;
        Item(kIsMap).Check(target.isMap);
        // The box is set even when it is hidden. OK reads it in any case, so an image map remains
        // one although the user never sees the box.
        Item(kIsMap).Show(PlugSupPrefs(kPlugSupGeneral).Flag("ShowIsMap", false));
    }

    void OK() override {
        target = {Item(Field()).Text(), kind_ == kEdit && Item(kIsMap).Checked()};
        // Trimmed before it is remembered, so that the same URL with and without spaces is one
        // entry.
        PlugSupTrim(&target.uri);
        RememberURL(target.uri);
        Dismiss(DID_OK);
    }

    const Kind kind_;
    const std::optional<std::string> base_;
};

class BaseDialog : public PlugSupDialog {
public:
    explicit BaseDialog(std::string start) : PlugSupDialog(1001), base(std::move(start)) {}

    std::string base;

private:
    enum : uint32_t { kField = 1004 };

    void Init() override { Item(kField).SetText(base); }

    void OK() override {
        base = Item(kField).Text();
        Dismiss(DID_OK);
    }
};

class RangeDialog : public PlugSupDialog {
public:
    RangeDialog(int32_t pageCount, bool generate)
        : PlugSupDialog(1002), pageCount_(pageCount), generate_(generate) {}

    PageRange range = {};

private:
    enum : uint32_t { kPrompt = 1020, kFrom, kTo, kCount, kAll, kSome };

    void Init() override {
        WinSetWindowText(Window(),
                         PlugSupLoadString(generate_ ? kTextGenerateTitle : kTextRemoveTitle).c_str());
        Item(kPrompt).SetText(PlugSupLoadString(generate_ ? kTextGeneratePrompt : kTextRemovePrompt));
        Item(kFrom).SetText("1");
        Item(kTo).SetText(std::to_string(pageCount_));
        Item(kCount).SetText(PlugSupFormat(PlugSupLoadString(kTextOfPages), {pageCount_}));
    }

    void ButtonClicked(uint32_t) override {
        // The page numbers matter only if not all pages are chosen.
        for (uint32_t field : {kFrom, kTo}) Item(field).Enable(!Item(kAll).Checked());
    }

    void OK() override {
        int32_t from = 1, to = pageCount_;
        // The first page is read before the last one and is its lower limit: 5 to 3 fails at the
        // second field. After a bad first page, the second is not checked, so there is only one
        // message.
        if (!Item(kAll).Checked() && (!ReadPage(kFrom, 1, &from) || !ReadPage(kTo, from, &to))) return;
        // The user counts from 1 and PageRange from 0: pages 2 to 5 become {1, 4}.
        range = {from - 1, to - 1};
        Dismiss(DID_OK);
    }

    // Stores the number even if it is out of range, so the caller may use it only after true. On
    // failure, the focus goes to the field to correct.
    bool ReadPage(uint32_t field, int32_t lowest, int32_t* page) const {
        *page = Item(field).Number();
        if (*page >= lowest && *page <= pageCount_) return true;
        PlugSupMessageBox(MB_OK, MB_ERROR, kTextBadRange);
        WinSetFocus(Item(field).Window());
        return false;
    }

    const int32_t pageCount_;
    const bool generate_;
};

} // namespace

void NetJumpPrefsDialog() { PrefsDialog().RunModal(); }

std::optional<std::string> NetJumpOpenURLDialog(UIDoc* doc, const std::string& url) {
    URLDialog dialog(URLDialog::kOpen, doc, {url});
    return dialog.RunModal() ? std::optional(dialog.target.uri) : std::nullopt;
}

std::optional<Target> NetJumpEditURLDialog(UIDoc* doc, const Target& target) {
    URLDialog dialog(URLDialog::kEdit, doc, target);
    return dialog.RunModal() ? std::optional(dialog.target) : std::nullopt;
}

std::optional<std::string> NetJumpBaseURLDialog(std::string base) {
    PlugSupTrim(&base);
    BaseDialog dialog(base);
    return dialog.RunModal() ? std::optional(dialog.base) : std::nullopt;
}

std::optional<PageRange> NetJumpPageRangeDialog(int32_t pageCount, bool generate) {
    RangeDialog dialog(pageCount, generate);
    return dialog.RunModal() ? std::optional(dialog.range) : std::nullopt;
}

} // namespace urlplug
