// Makes a new form XObject from a builder's text, or a copy of an old one with that text.
#include "objects/streams/stream_data.h"
#include "plugins/forms/appearance/builder.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/fonts.h"
#include "plugins/forms/model/registry.h"
#include "support/files/stream.h"

#include <cstring>

namespace forms {
namespace {

constexpr size_t kLongestPlainStream = 256, kShortestSplice = 16, kLongestOldContent = 16 << 20;

LumObj FilterFor(LumDoc* doc, const FormsApBuilder& builder) {
    if (builder.text.size() <= kLongestPlainStream) return {};
    const LumObj filters = LumNewArray(doc, false, 1);
    Append(filters, LumDirectName(names::FlateDecode));
    return filters;
}

FixedMatrix RotationMatrix(const FormsApBuilder& builder) {
    const Fixed w = builder.rect.right, h = builder.rect.top;
    switch (builder.rotation) {
    case 90: return {0, kFixedOne, -kFixedOne, 0, h, 0};
    case 180: return {-kFixedOne, 0, 0, -kFixedOne, w, h};
    case 270: return {0, -kFixedOne, kFixedOne, 0, 0, w};
    default: return kIdentity;
    }
}

// Returns a direct copy of `dict`, to which entries can be added without changing the original.
LumObj OwnCopy(LumDoc* doc, LumObj dict) {
    const LumObj copy = LumNewDict(doc, false, 4);
    FormsDictFillMissing(dict, copy, true);
    return copy;
}

// Adds the font of the builder's text to `resources`. The font of an old appearance is replaced only if it
// cannot show accented letters.
void AddFont(LumObj resources, const FormsApBuilder& builder) {
    if (builder.fontResource == kNoAtom) return;
    LumDoc* doc = LumObjGetDoc(resources);
    LumObj font = FontInResources(resources, builder.fontResource);
    if (!IsDict(font)) font = FontInResources(builder.resources, builder.fontResource);
    if (!IsDict(font)) font = FormsGetFontDict(FormsPDDocFromLumDoc(doc), builder.metrics.font);
    if (!IsDict(font)) Raise(kErrorBadName);
    const LumObj fonts = OwnCopy(doc, LumDictGet(resources, names::Font));
    LumDictPut(fonts, builder.fontResource, FormsCopyObject(doc, true, FontForValues(font)));
    LumDictPut(resources, names::Font, fonts);
}

LumObj NewResources(LumDoc* doc, const FormsApBuilder& builder) {
    const LumObj resources = LumNewDict(doc, false, 3);
    const LumObj procSets = SubArray(resources, names::ProcSet);
    Append(procSets, LumDirectName(names::PDF));
    if (builder.fontResource != kNoAtom) Append(procSets, LumDirectName(names::Text));
    if (!LumObjIsNull(builder.icon))
        LumDictPut(FormsDictGetSubDict(resources, names::XObject), names::FRM, builder.icon);
    return resources;
}

LumObj NewForm(const std::string& content, LumObj filter, LumObj resources, const FormsApBuilder& builder) {
    LumDoc* doc = LumObjGetDoc(resources);
    AddFont(resources, builder);
    const LumObj dict = LumNewDict(doc, false, 6);
    PutOrRemove(dict, names::Filter, filter);
    FormsDictPutRect(dict, names::BBox, builder.rect);
    if (builder.rotation != 0) FormsDictPutMatrix(dict, names::Matrix, RotationMatrix(builder));
    LumDictPut(dict, names::Resources, resources);
    PutOrRemove(dict, names::MK, FormsCopyObject(doc, true, builder.characteristics));
    const RTStmPtr source(RTMemStmRdOpen(content.data(), int32_t(content.size())));
    return LumNewStream(doc, true, source.get(), 0, true, dict, {}, int32_t(content.size()));
}

std::string ReadContent(LumObj stream) {
    const RTStmPtr data(LumStreamOpenStm(stream, kDataDecoded));
    std::string content;
    char buffer[4096];
    for (int32_t count; (count = RTStmRead(buffer, 1, sizeof buffer, data.get())) > 0;) {
        content.append(buffer, count);
        if (content.size() > kLongestOldContent) Raise(kErrorBadStructure);
    }
    return content;
}

// Finds the names, numbers and operators of a content stream. Skips strings in parentheses and comments.
class Words {
public:
    explicit Words(std::string_view content) : content_(content) {}

    size_t Position() const { return at_; }

    // Returns the next name, number or operator, or an empty text at the end.
    std::string_view Next() {
        while (at_ < content_.size()) {
            const size_t start = at_;
            const char c = content_[at_++];
            if (c == '(') SkipString();
            if (c == '%') at_ = std::min(content_.find_first_of("\r\n", at_), content_.size());
            if (c != '/' && IsDelimiter(c)) continue;
            while (at_ < content_.size() && !IsDelimiter(content_[at_])) at_++;
            return content_.substr(start, at_ - start);
        }
        return {};
    }

private:
    static bool IsDelimiter(char c) { return std::strchr(" \t\r\n\f()<>[]{}/%", c) != nullptr; }

    void SkipString() {
        for (int open = 1; open > 0 && at_ < content_.size();) {
            const char c = content_[at_++];
            if (c == '\\' && at_ < content_.size()) at_++;
            open += (c == '(') - (c == ')');
        }
    }

    const std::string_view content_;
    size_t at_ = 0;
};

// Returns a content stream without its text objects.
std::string WithoutText(std::string_view content) {
    Words words(content);
    std::string result;
    size_t kept = 0; // the end of the last text object
    for (std::string_view word; !(word = words.Next()).empty();) {
        if (word != "BT") continue;
        result += content.substr(kept, size_t(word.data() - content.data()) - kept);
        while (!word.empty() && word != "ET") word = words.Next();
        kept = words.Position();
    }
    return result + std::string(content.substr(kept));
}

// Returns `old` with `section` in place of the marked content Tx. If there is none, removes all text
// from `old`, because it is probably the old value, and adds `section` at the end. Marked content that is
// never closed reaches to the end of the stream.
std::string ReplaceTextSection(std::string_view old, const std::string& section) {
    Words words(old);
    std::string_view tag, word;
    while (!(word = words.Next()).empty() && !(tag == "/Tx" && word == "BMC")) tag = word;
    if (word.empty()) return WithoutText(old) + (old.empty() ? "" : "\n") + section;

    for (int open = 1; open > 0 && !(word = words.Next()).empty();)
        open += (word == "BMC" || word == "BDC") - (word == "EMC");
    return std::string(old.data(), tag.data()) + section + std::string(old.substr(words.Position()));
}

// Returns `old` with `section` in place of its marked content Tx, for a bounding box that begins at the
// origin. `box` is the bounding box of `old`. If it begins elsewhere, the old content is moved, and `section`
// follows it in the stream.
std::string Splice(const std::string& old, const FixedRect& box, const std::string& section) {
    const Fixed x = std::min(box.left, box.right), y = std::min(box.bottom, box.top);
    if (x == 0 && y == 0) return ReplaceTextSection(old, section);
    return "q 1 0 0 1 " + NumberText(FixedMul(-kFixedOne, x)) + ' ' + NumberText(FixedMul(-kFixedOne, y)) +
           " cm " + ReplaceTextSection(old, "") + "\nQ " + section;
}

} // namespace

LumObj FormsApMakeForm(LumDoc* doc, const FormsApBuilder& builder) {
    LumObj form;
    if (builder.text.empty()) return form;
    RTTryRead(
        [&] { form = NewForm(builder.text, FilterFor(doc, builder), NewResources(doc, builder), builder); });
    return form;
}

LumObj FormsApSplice(LumObj old, const FormsApBuilder& builder) {
    LumObj form;
    RTTryRead([&] {
        const std::string content = Splice(ReadContent(old), FormsDictGetRect(old, names::BBox),
                                           builder.text.empty() ? "/Tx BMC EMC" : builder.text);
        if (content.size() < kShortestSplice) return;
        LumDoc* doc = LumObjGetDoc(old);
        const LumObj filter = LumDictGet(old, names::Filter);
        const LumObj resources = LumDictGet(old, names::Resources);
        form = NewForm(content,
                       LumObjIsNull(filter) ? FilterFor(doc, builder) : FormsCopyObject(doc, true, filter),
                       IsDict(resources) ? OwnCopy(doc, resources) : NewResources(doc, builder), builder);
    });
    return form;
}

} // namespace forms
