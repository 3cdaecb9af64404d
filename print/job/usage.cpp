/*
 * Replays compiled page content to record which codes it shows, which forms it draws, and whether
 * text and images occur. Instruction receives the operators of a stream: it executes those that
 * can change the selected font, examines text, XObjects, patterns and inline images, and skips the
 * rest. Nested streams come back to Instruction through AddNested, so every level adds to the same
 * results.
 */
#include "print/job/usage.h"

#include "content/nested_run.h"
#include "content/resources/resources.h"
#include "content/resources/type3.h"
#include "content/text/layout.h"
#include "docmodel/drawing/page_contents.h"
#include "print/page/appearances.h"

namespace print {

void Usage::Add(PDContentMachine* compiled) {
    // Only this set starts empty, while codes, forms and flags add up over calls. AddNested
    // replays directly, because calling Add would forget what the running search has entered.
    entered_.clear();
    PDContentMachineReplay(compiled, this);
}

void Usage::AddPage(PDPage* page, PDContent* content, bool withAnnotations) {
    const auto add = [this](PDContentMachine* machine) {
        // An error ends only this stream, and what was collected before it stays. The error for
        // too much work would be swallowed here too, so the limit is checked again outside.
        RTTryRead([&] {
            PDContentMachineCompile(machine);
            Add(machine);
        });
        machine->tools->work.Spend(0); // raises kErrorListFull if the limit was exceeded
    };
    // Needed even if the page is empty, because the annotations are read with this machine.
    PDContentMachine* ofPage = PDContentBeginReplay(content);
    if (!PDContentIsEmpty(content)) add(ofPage);
    if (withAnnotations)
        ForEachPrintedAppearance(page, ofPage,
                                 [&](const PrintedAppearance& appearance) { add(appearance.machine); });
}

const Codes& Usage::CodesOf(const PDFont* font) const {
    static const Codes none;
    const auto found = codes_.find(font);
    return found == codes_.end() ? none : found->second;
}

void Usage::Instruction(PDContentMachine* machine, PDOperator code) {
    // The text operators are BT, ET, and all operators whose keywords begin with T, ' or ".
    const char first = PDContentOperatorRow(code)->keyword[0];
    // Selecting a font with Tf is enough to set the flag, even if no string follows.
    hasText |= first == 'T' || first == '\'' || first == '"' || code == op::BeginText || code == op::EndText;
    switch (code) {
    // These must be executed, because AddText and AddXObject take the selected font from the
    // machine's state.
    case op::Save:
    case op::Restore:
    case op::Font: return Execute(machine, code);
    case op::ShowString:
    case op::ShowArray:
    case op::NextLineShow:
    case op::SpacingNextLineShow: return AddText(machine, code);
    case op::XObject: return AddXObject(machine);
    case op::FillColorOrPattern:
    case op::StrokeColorOrPattern: return AddPattern(machine);
    case op::InlineImage: hasImages = true; [[fallthrough]];
    default: Skip(machine, code);
    }
}

void Usage::AddText(PDContentMachine* machine, PDOperator code) {
    // The two spacing operands come before the string and must be read to reach its record.
    if (code == op::SpacingNextLineShow) machine->NextPoint();
    const PDTextShowRec* record = machine->NextRecord<PDTextShowRec>();
    PDFont* font = PDDocFontsGet(machine->fonts, machine->State().fontIndex);
    const RTAtom subtype = font ? PDFontGetSubtype(font) : kNoAtom;
    if (subtype != atom::Type0 && subtype != atom::Type3) return;

    // This reference stays valid while AddGlyph adds codes of other fonts, because a std::map does
    // not move its elements.
    Codes& codes = codes_[font];
    const PDCodeDecoder& decoder = *PDFontGetEncoding(font).decoder;
    const auto addString = [&](const uint8_t* text, int length) {
        while (length > 0) {
            const Code shown = TakeCode(decoder, &text, &length);
            // A glyph is searched only when its code is new, however often the code is shown.
            if (codes.insert(shown).second && subtype == atom::Type3) AddGlyph(machine, font, uint8_t(shown));
        }
    };
    PDTextForEachPart(
        machine->segment, *record, code == op::ShowArray, [](PDTextDistance) {}, addString);
}

void Usage::AddGlyph(PDContentMachine* machine, PDFont* font, uint8_t code) {
    if (!PDTextLoadFont(machine, font, &code, 1)) return;
    PDType3Rec* rec = PDType3GetRec(font);
    const PDType3Use use(rec);
    const PDType3Rec::Glyph& glyph = rec->glyphs[code];
    if (glyph.machine) AddNested(glyph.machine.get(), glyph.work, machine, rec->usesCallerResources);
}

void Usage::AddXObject(PDContentMachine* machine) {
    ExecuteFirst(machine, op::XObject);
    const PDXObjectRec* xobject = machine->XObject(machine->NextRecord<PDXObjectRef>());
    if (!xobject) return;
    hasImages |= xobject->kind == atom::Image;
    if (xobject->kind != atom::Form) return;
    const PDRsrcRef<PDForm> form = PDAcquire<PDForm>(xobject->object, machine);
    if (!form) return;
    forms_.insert(xobject->object);
    const LumObj callers = machine->resources.Dict();
    const int32_t resources =
        form->usesCallerResources && LumObjIs(callers, kLumDict) ? LumObjGetID(callers) : 0;
    // Form 12 drawn twice with font 3 selected is read once. With font 5 selected it is read
    // again, because its text may use the caller's font.
    if (entered_.insert({LumObjGetID(xobject->object), machine->State().fontIndex, resources}).second)
        AddNested(form->machine, form->work, machine, form->usesCallerResources);
}

void Usage::AddPattern(PDContentMachine* machine) {
    const RTAtom name = machine->NextInt16();
    // The color components are read even if no pattern follows, so that the replay continues at
    // the next instruction.
    for (int count = machine->NextInt16(); count > 0; count--) machine->NextFixed();
    const LumObj object = name ? PDContentMachineGetResource(machine, atom::Pattern, name) : LumObj();
    if (!LumObjIs(object, kLumStream) || !entered_.insert({LumObjGetID(object), kNoFont, 0}).second) return;
    if (const PDRsrcRef<PDPattern> pattern = PDAcquire<PDPattern>(object, machine))
        AddNested(pattern->machine, pattern->work, machine, false);
}

void Usage::AddNested(PDContentMachine* inner, int64_t compilation, PDContentMachine* outer,
                      bool withResources) {
    // A form that draws itself, directly or through another form, would otherwise recurse without
    // end.
    if (inner->executing) return;
    outer->tools->work.Spend(PDWorkLimit::OfRepetition(compilation));
    const PDNestedRun run(*inner, *outer, withResources);
    PDContentMachineReplay(inner, this);
}

} // namespace print
