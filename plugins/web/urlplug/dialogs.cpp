#include "plugins/web/urlplug/dialogs.h"

#include "platform/windows/controls/button.h"
#include "platform/windows/controls/lists/combo_box.h"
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
        for (int i = 0; i <= int(LinkInfo::Never); i++)
            AddRow(kLinkInfo, PlugSupLoadString(kTextFirstLinkInfo + i));
        Send(kLinkInfo, LM_SELECTITEM, int(settings.linkInfo), true);
        Check(kToolButton, settings.toolButton);
        Check(kProgress, settings.progressDialog);
        SetText(kProgram, BrowserProgram());

        for (const NetJumpDriver& driver : Drivers())
            if (driver.procs->type == kNetJumpOrdinary) AddRow(kDriver, driver.name);
        for (uint32_t id : {kDriverLabel, kDriver}) Enable(id, Send(kDriver, LM_QUERYITEMCOUNT) > 0);
        if (!SelectDriver(settings.driver)) SelectDriver(PlugSupLoadString(kTextStandardDriver));
    }

    void Notify(uint32_t id, uint16_t) override {
        if (id == kDriver) EnableOptions();
    }

    void Command(uint32_t id) override {
        if (id == kBrowse) Browse();
        if (id == kOptions && ChosenDriver()) ChosenDriver()->Call(&NetJumpDriverProcs::configure);
    }

    bool Accept() override {
        settings.linkInfo = LinkInfo(Send(kLinkInfo, LM_QUERYSELECTION, LIT_FIRST));
        settings.toolButton = Checked(kToolButton);
        settings.progressDialog = Checked(kProgress);
        if (Text(kProgram) != BrowserProgram()) settings.application = Text(kProgram);
        settings.driver = Text(kDriver);
        NetJumpShowToolButton(settings.toolButton);
        if (!settings.driver.empty()) NetJumpSetCurrentDriver(ChosenDriver());
        return true;
    }

    void Browse() {
        const auto program = PlugSupFileDialog(Window(), PlugSupLoadString(kTextLocateBrowser), "EXE");
        if (!program) return;
        SetText(kProgram, *program);
        if (const NetJumpDriver* driver = NetJumpFindDriverForApplication(*program))
            SelectDriver(driver->name);
    }

    bool SelectDriver(const std::string& name) {
        const bool found = !name.empty() && PlugSupSelectListItem(Item(kDriver), LIT_FIRST, name);
        EnableOptions();
        return found;
    }

    const NetJumpDriver* ChosenDriver() const { return NetJumpFindDriverByName(Text(kDriver)); }
    void EnableOptions() const { Enable(kOptions, ChosenDriver() && ChosenDriver()->procs->configure); }
};

// Open URL, and Edit URL with its check box.
class URLDialog : public PlugSupDialog {
public:
    enum Kind { kOpen = 1003, kEdit = 1007 };
    URLDialog(Kind kind, UIDoc* doc, Target start)
        : PlugSupDialog(kind), target(std::move(start)), kind_(kind), base_(NetJumpGetDocBase(doc)) {}

    Target target;

private:
    enum : uint32_t { kIsMap = 1010, kOpenField = 1013, kEditField, kBase, kBaseLabel };
    uint32_t Field() const { return kind_ == kOpen ? kOpenField : kEditField; }

    void Init() override {
        for (const std::string& url : RememberedURLs()) AddRow(Field(), url);
        SetText(Field(), target.uri);
        SetText(kBase, base_.value_or(""));
        Enable(kBaseLabel, base_.has_value());
        if (kind_ != kEdit) return;
        Check(kIsMap, target.isMap);
        Show(kIsMap, PlugSupPrefs(kPlugSupGeneral).Flag("ShowIsMap", false));
    }

    bool Accept() override {
        target = {Text(Field()), kind_ == kEdit && Checked(kIsMap)};
        PlugSupTrim(&target.uri);
        RememberURL(target.uri);
        return true;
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

    void Init() override { SetText(kField, base); }

    bool Accept() override {
        base = Text(kField);
        return true;
    }
};

class RangeDialog : public PlugSupDialog {
public:
    RangeDialog(int32_t pageCount, bool generate)
        : PlugSupDialog(1002), range{0, pageCount - 1}, pageCount_(pageCount), generate_(generate) {}

    PageRange range;

private:
    enum : uint32_t { kPrompt = 1020, kFrom, kTo, kCount, kAll, kSome };

    void Init() override {
        WinSetWindowText(Window(),
                         PlugSupLoadString(generate_ ? kTextGenerateTitle : kTextRemoveTitle).c_str());
        SetText(kPrompt, PlugSupLoadString(generate_ ? kTextGeneratePrompt : kTextRemovePrompt));
        SetText(kFrom, "1");
        SetText(kTo, std::to_string(pageCount_));
        SetText(kCount, PlugSupFormat(PlugSupLoadString(kTextOfPages), {pageCount_}));
    }

    void Notify(uint32_t id, uint16_t) override {
        if (id != kAll && id != kSome) return;
        for (uint32_t field : {kFrom, kTo}) Enable(field, !Checked(kAll));
    }

    bool Accept() override {
        if (Checked(kAll)) return true;
        int32_t from = 0, to = 0;
        if (!ReadPage(kFrom, 1, &from) || !ReadPage(kTo, from, &to)) return false;
        range = {from - 1, to - 1};
        return true;
    }

    bool ReadPage(uint32_t field, int32_t lowest, int32_t* page) const {
        if (WinQueryDlgItemShort(Window(), field, page) && *page >= lowest && *page <= pageCount_)
            return true;
        PlugSupMessageBox(MB_OK, MB_ERROR, kTextBadRange);
        WinSetFocus(Item(field));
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
