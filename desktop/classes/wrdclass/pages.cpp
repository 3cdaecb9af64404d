/*
 * Shows a document's decoded information on pages of its settings notebook. InsertPage uses the
 * page number to pick a row of a table, which gives the dialog, the tab text and the function that
 * writes the information into the controls when the dialog is initialized. The pages share one
 * constant copy of the information, and each keeps a reference to it. The preview is not a text,
 * so its page replaces the window procedure of one control, which then finds the picture through
 * the window's user word.
 */
#include "desktop/classes/wrdclass/pages.h"

#include "desktop/classes/wrdclass/resources.h"
#include "platform/profile/national.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"

#include <algorithm>
#include <ctime>

namespace wrdclass {

namespace {

using platform::DialogWindow;
using Info = std::shared_ptr<const DocInfoStruct>;

constexpr uint32_t kImportFiles = 105, kFirstFieldName = 201, kFirstFieldValue = 210, kPreviewArea = 301;

std::string DateAndTime(time_t seconds) {
    tm when = {};
    localtime_r(&seconds, &when);
    const auto national = platform::NationalSettings::Load();
    // tm_year counts from 1900 and tm_mon from 0, so 2005 is stored as 105 and passed as 5, and
    // January is passed as 1.
    return national.Date(when.tm_year % 100, when.tm_mon + 1, when.tm_mday) + ' ' +
           national.Time(when.tm_hour, when.tm_min) + national.HalfOfDay(when.tm_hour).substr(0, 2);
}

// The distance of the kind from DocKind::Document is added to the first title's number, so a kind
// two places after it gets text 42 + 2 = 44. The kinds and the text numbers must therefore stay in
// the same order.
std::string TypeTitle(const DocInfoStruct& info) {
    std::string title = Text(kTextDocument + int(info.kind) - int(DocKind::Document));
    if (const size_t at = title.find("%d"); at != title.npos)
        title.replace(at, 2, std::to_string(info.formatNumber));
    return title;
}

void SetTexts(const DialogWindow& page, std::initializer_list<std::pair<uint32_t, std::string>> texts) {
    for (const auto& [control, text] : texts) page.Item(control).SetText(text);
}

void FillDocInfo(const DialogWindow& page, const DocInfoStruct& info) {
    SetTexts(page, {{510, DateAndTime(info.created)},
                    {501, info.author},
                    {502, DateAndTime(info.modified)},
                    {505, std::to_string(info.editMinutes)},
                    {504, TypeTitle(info)},
                    {503, info.editors},
                    {110, info.greeting},
                    {104, info.description}});
}

void FillOlderInfo(const DialogWindow& page, const DocInfoStruct& info) {
    SetTexts(page, {{101, DateAndTime(info.created)},
                    {102, DateAndTime(info.modified)},
                    {103, info.styleSheet.value_or(Text(kTextNone))},
                    {111, Text(kTextOlder)},
                    {104, info.description},
                    {106, info.keywords},
                    {107, info.revisionsText},
                    {108, info.editTimeText}});
    for (const std::string& file : info.importFiles) page.Item(kImportFiles).Append(file);
}

void FillOtherFields(const DialogWindow& page, const DocInfoStruct& info) {
    // Field i uses the controls 201 + i and 210 + i, so the third field has 203 and 212. At i = 9
    // the names would reach the first value control, which limits the layout to nine fields. If
    // the document has names, there must be one for each value.
    for (uint32_t i = 0; i < info.fieldValues.size(); i++)
        SetTexts(page, {{kFirstFieldName + i,
                         info.fieldNames ? (*info.fieldNames)[i] : Text(kTextFirstField + int(i))},
                        {kFirstFieldValue + i, info.fieldValues[i]}});
    SetTexts(page, {{221, info.printer.value_or(Text(kTextNone))}});
}

void DrawPreview(HPS ps, const Preview& preview) {
    BITMAPINFO2 format = {{preview.width, preview.height, 1, preview.bitCount}, {}};
    std::ranges::copy(preview.colors, format.colors);
    // The target corners come first, then those of the source. A picture of 64 by 3 goes from (0,
    // 0)-(64, 3) to (1, 1)-(65, 4).
    const POINTL corners[] = {
        {1, 1}, {preview.width + 1, preview.height + 1}, {0, 0}, {preview.width, preview.height}};
    GpiDrawBits(ps, preview.rows.data(), &format, 4, corners, ROP_SRCCOPY, BBO_IGNORE);
}

// The procedure that the preview control had before. All preview pages share this variable, so
// their controls must start with the same procedure. Subclassing one control twice would store
// AreaProcedure here, and it would then call itself without end.
PFNWP plainArea = nullptr;

MRESULT AreaProcedure(HWND area, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message != WM_PAINT) return plainArea(area, message, mp1, mp2);
    RECTL rect;
    const HPS ps = WinBeginPaint(area, &rect);
    // The picture need not cover the whole control, and a document may have none, so the
    // background is painted first.
    WinFillRect(ps, &rect, SYSCLR_DIALOGBACKGROUND);
    if (const auto* preview = AddressOf<const Preview>(WinQueryWindowULong(area, QWL_USER)))
        DrawPreview(ps, *preview);
    return WinEndPaint(ps);
}

void FillPreview(const DialogWindow& page, const DocInfoStruct& info) {
    const HWND area = page.Item(kPreviewArea).Window();
    // The user word holds a bare pointer into the information, which the page's own reference
    // keeps alive. It is set before the new procedure that reads it is installed.
    if (info.preview) WinSetWindowULong(area, QWL_USER, WordOf(&*info.preview));
    plainArea = WinSubclassWindow(area, AreaProcedure);
}

// The rows must be in the order of the enumeration Page, because its value is the index:
// Page::Preview is 3 and selects dialog 300 with tab text 509. A row without a function is for a
// page with fixed contents.
const struct Kind {
    int dialog, tab;
    void (*fill)(const DialogWindow&, const DocInfoStruct&);
} kKinds[] = {{500, 506, FillDocInfo},
              {100, 507, FillOlderInfo},
              {200, 508, FillOtherFields},
              {300, 509, FillPreview},
              {109, 511, nullptr}};

class InfoPage : public DialogWindow {
public:
    InfoPage(const Kind& kind, Info info) : kind_(kind), info_(std::move(info)) {}

private:
    void Init() override {
        LiveWithWindow();
        if (kind_.fill) kind_.fill(*this, *info_);
    }

    const Kind& kind_;
    const Info info_;
};

} // namespace

bool InsertPage(WPObject* object, HWND notebook, Page page, Info info) {
    const Kind& kind = kKinds[int(page)];
    // This reference ends with the function, and the notebook gets only a bare pointer, so the
    // page relies on LiveWithWindow in Init to outlast the call.
    const std::shared_ptr<DialogWindow> window = std::make_shared<InfoPage>(kind, std::move(info));
    return object->wpInsertSettingsPage(
        notebook, {Library(), kind.dialog, DialogWindow::Procedure, window.get(), Text(kind.tab)});
}

} // namespace wrdclass
