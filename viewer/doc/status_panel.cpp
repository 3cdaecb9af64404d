// The text and icon of the status panel below the pages.
#include "docmodel/docmodel_api.h"
#include "viewer/base/icons.h"
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/commands/commands.h"
#include "viewer/doc/doc_record.h"
#include "viewer/page/page_view.h"

using namespace viewer;

namespace {

// The size that is shown when there is no page, or when its size can't be read: 612 by 792 points,
// which is 8.5 by 11 inches.
constexpr Fixed kLetterWidth = 612 * kFixedOne, kLetterHeight = 792 * kFixedOne;

std::string Length(Fixed points, uint8_t unit) {
    // Points and millimeters are small enough to be shown whole. Inches get two decimals, and the
    // remaining units three.
    const int16_t decimals = unit == kUnitInches                               ? 2
                             : unit == kUnitPoints || unit == kUnitMillimeters ? 0
                                                                               : 3;
    char text[16];
    UISysFixedToSystemCString(UISysConvertUnits(points, kUnitPoints, unit), text, sizeof text, decimals);
    return text;
}

std::string PageSizeText(UIDoc* doc) {
    Fixed width = kLetterWidth, height = kLetterHeight;
    UIPageView* pageView = UIDocGetPageView(doc);
    if (PDPage* page = pageView ? UIPageViewGetPage(pageView) : nullptr)
        RTIgnoreErrors([&] { PDPageGetSize(page, &width, &height); });
    // The preference also selects the unit's name, so the texts from kTextFirstUnit on must stand
    // in the order of the unit values.
    const auto unit = uint8_t(PrefNumber(kPrefPageUnits));
    return Format("%s x %s %s",
                  {Length(width, unit), Length(height, unit), Text(TextId(kTextFirstUnit + unit))});
}

UIIcon LayoutIcon(UIDoc* doc) {
    struct Icons {
        int32_t large, small;
    };
    constexpr Icons kSinglePage = {kIconSinglePage, kIconSinglePageSmall},
                    kOneColumn = {kIconOneColumn, kIconOneColumnSmall},
                    kTwoColumns = {kIconTwoColumns, kIconTwoColumnsSmall},
                    kOther = {kIconOtherLayout, kIconOtherLayoutSmall};
    // The layout comes from the procedures that mark the layout commands. They don't receive
    // `doc`; a null `doc` just selects the single-page icon without asking them.
    const Icons icons = !doc || NormalMarkedProc(0) ? kSinglePage
                        : ToiletMarkedProc(0)       ? kOneColumn
                        : TwoupMarkedProc(0)        ? kTwoColumns
                                                    : kOther;
    return UISysGetStandardIcon(UISysUseLargeIcons() ? icons.large : icons.small);
}

} // namespace

void UIDocGetDefaultStatus(UIDoc* doc, char* buffer, int32_t size, UIIcon* icon) {
    CopyText(PageSizeText(doc), buffer, size);
    if (icon) *icon = LayoutIcon(doc);
}

void UIDocSetStatusPanel(UIDoc* doc, const char* text, UIDocStatusClickProc click, RTWord clientData,
                         UIIcon icon) {
    // A null `text` leaves the optional text unset, and UIDocGetStatusText then returns null
    // instead of an empty string.
    UIDoc::Status status = {click, clientData, {}, icon};
    if (text) status.text = text;
    if (status == doc->status) return;
    doc->status = std::move(status);
    // The stored copy is passed on, not `text`: a caller may have got `text` from
    // UIDocGetStatusText, and the assignment above has replaced that string.
    if (doc->pageView)
        UIPageViewSetStatusPanel(doc->pageView, UIDocGetStatusText(doc), click != nullptr, clientData, icon);
}

void UIDocClearStatusPanel(UIDoc* doc, RTWord clientData) {
    // With nonzero client data, the panel is reset only if it still shows the status set with that
    // data. If 5 was replaced by 7, clearing 5 does nothing. Zero clears any status.
    if (clientData && clientData != doc->status.clientData) return;
    UIDocSetStatusPanel(doc, PageSizeText(doc).c_str(), nullptr, 0, LayoutIcon(doc));
}

UIDocStatusClickProc UIDocGetStatusClickProc(UIDoc* doc) { return doc->status.click; }
RTWord UIDocGetStatusClientData(UIDoc* doc) { return doc->status.clientData; }
// The pointer belongs to the document and holds only until the status changes.
const char* UIDocGetStatusText(UIDoc* doc) { return doc->status.text ? doc->status.text->c_str() : nullptr; }
