// Converts selected text to plain text and Rich Text Format.
#include "docmodel/text/text_rtf.h"
#include "docmodel/text/text_utf8.h"
#include "fonts/pdfont.h"
#include "platform/windows/controls/clipboard.h"
#include "print/fonts/font_manager.h"
#include "shell/clipboard/put.h"
#include "shell/clipboard/servers.h"
#include "support/atom.h"
#include "support/error.h"
#include "viewer/base/alerts.h"
#include "viewer/page/page_view.h"
#include "viewer/tools/text_selection.h"

#include <optional>

namespace shell {

namespace {

// Whether rich text should contain the name of this font. Other programs would not know a font without a
// name, or one that is shown by a substitute.
bool IsWorthNaming(PDFont* font) {
    char name[kPlatformFontNameSize];
    RTAtom kind;
    RTBool embedded, adjusted;
    return font && PDFontGetName(font, name, sizeof name) > 0 &&
           !WFGetSubstitutedFont(font, nullptr, name, &kind, &embedded, &adjusted);
}

int32_t TellFont(PDFont* font, uint8_t* style, char* name, int32_t size) {
    char family[kPlatformFontNameSize] = "";
    uint32_t platformStyle = 0;
    if (font) WFGetXOVFontCharacteristics(font, family, &platformStyle);
    if (style) *style = 0; // the font's name includes its style
    const std::string_view known = *family ? family : "Arial";
    return int32_t(name ? known.copy(name, size_t(size)) : known.size());
}

class RichText {
public:
    explicit RichText(PDTextSelect* selection) {
        PDTextSelectCopyRTFBegin(&context_, selection);
        context_.charSetName = "ansi";
        context_.fontInfoProc = TellFont;
    }
    ~RichText() { PDTextSelectCopyRTFEnd(&context_); }
    RichText(const RichText&) = delete;

    // Appends a piece of text. If this fails, for example because memory is short, ignores this piece and all
    // later ones.
    void Add(PDFont* font, Fixed size, const PDStyleColor* color, const char* text, int32_t length) {
        if (full_) return;
        full_ = !PDTextSelectCopyRTFCollect(&context_, IsWorthNaming(font) ? font : nullptr, size, color,
                                            text, length);
        empty_ &= full_ || length == 0;
    }

    void HandTo(UITextCopyProc output, RTWord clientData) {
        if (empty_) return;
        PDTextSelectCopyRTFCopy(&context_);
        if (context_.length > 0) output(atom::RTF, context_.text, context_.length, clientData);
    }

private:
    PDTextSelectRTFContext context_;
    bool empty_ = true, full_ = false;
};

struct Collectors {
    std::optional<std::string> plain;
    std::optional<RichText> rich;
};

RTBool Collect(RTWord target, PDFont* font, Fixed size, const PDStyleColor* color, const char* text,
               int32_t length) {
    auto& [plain, rich] = *AddressOf<Collectors>(target);
    if (plain) plain->append(text, size_t(length));
    if (rich) rich->Add(font, size, color, text, length);
    return true;
}

void CopyText(UIDoc*, int32_t, PDTextSelect* selection, RTAtom format, UITextCopyProc output,
              RTWord clientData) {
    Collectors collectors;
    auto& [plain, rich] = collectors;
    if (format != atom::RTF) plain.emplace();
    if (format == atom::RTF || format == atom::All) rich.emplace(selection);
    PDTextSelectEnumText(selection, Collect, WordOf(&collectors));
    if (plain && !plain->empty()) output(atom::Text, plain->data(), int32_t(plain->size()), clientData);
    if (rich) rich->HandTo(output, clientData);
}

void PutOnClipboard(RTAtom format, char* data, int32_t length, RTWord target) {
    static const ATOM richTextFormat = WinAddAtom("Rich Text Format");
    AddressOf<ClipboardCopy>(target)->PutBytes(format == atom::RTF ? richTextFormat : CF_TEXT,
                                               {data, size_t(length)});
}

constexpr UITextCopyServer::Entry kFormats[] = {
    {atom::All, CopyText}, {atom::RTF, CopyText}, {atom::Style, CopyText}, {atom::Text, CopyText}};
constexpr UITextCopyServer kServers = {std::size(kFormats), kFormats};

} // namespace

void RegisterTextCopyServers() { UITextRegisterCopyServers(&kServers); }

void CopyTextSelection(UIPageView* pageView) {
    PDTextSelect* selection = pageView ? UIPageViewGetTextSelection(pageView) : nullptr;
    if (!selection) return;
    ClipboardCopy copy;
    const RTErrorCode error = RTTry([&] {
        UIDocGetPageText(UIPageViewGetUIDoc(pageView), UIPageViewGetPageNum(pageView), selection, atom::All,
                         PutOnClipboard, WordOf(&copy));
        copy.RefineText(PDTextSelectGetUtf8(selection));
    });
    if (error) UIAlertError(kAlertContextCopying, error);
}

} // namespace shell
