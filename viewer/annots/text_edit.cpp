// The viewer's own view class "UITextEdit", for shells that bring none: wrapped text that can be scrolled,
// but neither selected nor changed.
#include "viewer/annots/built_in_handlers.h"
#include "viewer/annots/notes.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/system.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view.h"

namespace viewer {
namespace {

constexpr int32_t kCursorText = 1;
constexpr int32_t kSidewaysStep = 10;

// Create makes one for each view and hands it over as the view's class data, which DeleteClassData
// frees.
struct TextEdit {
    std::string text;
    std::string fontName;
    int32_t pointSize = 0, fontStyle = 0;
    PDColorSpec background = kWhiteInk, color = kBlackInk;

    void SetFont(UICanvas* canvas) const { UICanvasSetFont(canvas, fontName.c_str(), pointSize, fontStyle); }
};

RTWord Create(UIView*, RTWord) {
    auto edit = std::make_unique<TextEdit>();
    const char* fontName = nullptr;
    // The system font is the default until the owner of the view sets another through SetValue.
    UISysGetFont(atom::System, kAnyEncoding, &fontName, &edit->pointSize, &edit->fontStyle);
    edit->fontName = fontName;
    return ToWord(edit.release());
}

void SetValue(UIView* view, int32_t tag, RTWord value) {
    TextEdit& edit = *ClassData<TextEdit>(view);
    // Zero gives an empty text. The tags for numbers and colors ignore this pointer and read the
    // value itself; the color tags need a valid PDColorSpec.
    const char* text = value ? FromWord<const char*>(value) : "";
    switch (tag) {
    case kTextEditText: edit.text = text; break;
    case kTextEditFontName: edit.fontName = text; break;
    case kTextEditPointSize: edit.pointSize = int32_t(value); break;
    case kTextEditFontStyle: edit.fontStyle = int32_t(value); break;
    case kTextEditBackground: edit.background = *FromWord<const PDColorSpec*>(value); break;
    case kTextEditTextColor: edit.color = *FromWord<const PDColorSpec*>(value); break;
    case kTextEditVScrollBar: UIViewSetVScrollBar(view, FromWord<UIView*>(value)); break;
    default: return;
    }
    // Text and font decide the height that DoSize measures, so the layout is redone after a
    // change. Unknown tags have returned before this.
    UIViewResize(view);
}

RTWord GetValue(UIView* view, int32_t tag) {
    return tag == kTextEditText ? ToWord(ClassData<TextEdit>(view)->text.c_str()) : 0;
}

RTBool DoDraw(UIView* view, const UIRect32*, int32_t) {
    const ViewCanvas canvas(view);
    if (!canvas) return true;
    const TextEdit& edit = *ClassData<TextEdit>(view);
    UIRect32 area;
    UIViewGetScrollArea(view, &area);
    // The whole scroll area is filled, not just the lines of the text, so a short text leaves no
    // unpainted strip below it.
    UIViewFill(view, &area, &edit.background);
    UICanvasSetColor(canvas, &edit.color);
    edit.SetFont(canvas);
    UICanvasDrawTextInRect(canvas, edit.text.data(), int32_t(edit.text.size()), &area);
    return true;
}

void DoSize(UIView* view, int32_t width, int32_t height) {
    const TextEdit* edit = ClassData<TextEdit>(view);
    // Without a canvas or class data nothing can be measured, and the old scroll area stays.
    if (const ViewCanvas canvas(view); canvas && edit) {
        edit->SetFont(canvas);
        UIRect32 area = {0, 0, width, height};
        // A text 500 high in a view of 150 gives a scroll area of 500. One of 40 gives 150, so
        // that DoDraw still fills the whole view.
        area.bottom = std::max(height, UICanvasGetHeightOfTextInRect(canvas, edit->text.data(),
                                                                     int32_t(edit->text.size()), &area));
        UIViewSetScrollArea(view, &area);
        int32_t sampleWidth = 0, line = 0;
        UICanvasGetTextExtent(canvas, "Test", 4, &sampleWidth, &line);
        // The large steps are a little less than the view, so that a strip stays in sight: a
        // height of 150 with lines of 12 gives 138, and sideways 10 pixels remain.
        UIViewSetScrollAmounts(view, kSidewaysStep, height - line, width - kSidewaysStep, line);
    }
    UIViewInvalidateAll(view);
}

RTBool DoAdjustCursor(UIView*, int32_t, int32_t) {
    UISysSetCursorID(kCursorText, true);
    return true;
}

// DoClick claims a click and does nothing with it, so clicking never selects text.
const UIViewHandler textEditClass = {
    .name = "UITextEdit",
    .CreateHandlerData = Create,
    .DestroyHandlerData = DeleteClassData<TextEdit>,
    .SetValue = SetValue,
    .GetValue = GetValue,
    .DoDraw = DoDraw,
    .DoClick = [](UIView*, int32_t, int32_t, int32_t, int32_t) -> RTBool { return true; },
    .DoAdjustCursor = DoAdjustCursor,
    .DoSize = DoSize,
};

} // namespace

void RegisterTextEditClass() { UIViewRegisterHandler(&textEditClass); }

} // namespace viewer
