// Writes the operators that select fonts and show text. A composite font can have several parts on the
// printer (fonts/fonts.h), so a string is divided into pieces, each with its own operator.
#include "content/text/layout.h"
#include "content/text/text_state.h"
#include "print/fonts/fonts.h"
#include "print/job/survey.h"
#include "print/page/content_writer.h"

#include <algorithm>

namespace print {
namespace {

class TextWriter {
public:
    TextWriter(const PageJob& job, PDFont* font, PDOperator code) : job_(job), font_(font), code_(code) {
        const Survey* survey = font && PDFontGetSubtype(font) == atom::Type0 ? Survey::Of(job.tree) : nullptr;
        if (survey) codes_ = survey->PrinterCodesOf(font);
        if (code == op::ShowArray) PSPutChar(job.stm, '[');
    }

    void AddNumber(double number) { PSWriteDoubleSpace(job_.stm, number); }

    void AddString(uint8_t* text, int length) {
        if (codes_) return AddTranslated(text, length);
        if (font_ && std::any_of(text, text + length, [](uint8_t code) { return code <= '\r'; }))
            length = PDTextCleanString(font_, text, length);
        WritePSStr(job_.stm, text, length, job_.params.binaryData);
    }

    // Ends the text operator. If another part of a composite font is selected, selects the first part again,
    // because the next text operator begins with that part.
    void Finish() {
        Show();
        if (part_ != 0) SelectPart(0);
        PSWriteCRLF(job_.stm);
    }

private:
    void AddTranslated(const uint8_t* text, int length) {
        const PDCodeDecoder& decoder = *PDFontGetEncoding(font_).decoder;
        std::string piece;
        const auto writePiece = [&] {
            WritePSStr(job_.stm, piece.data(), int32_t(piece.size()), job_.params.binaryData);
            piece.clear();
        };
        while (length > 0) {
            const auto found = codes_->find(TakeCode(decoder, &text, &length));
            if (found == codes_->end()) continue;
            const PrinterCode& code = found->second;
            if (code.part != part_) {
                writePiece();
                Show();
                SelectPart(code.part);
                if (code_ == op::ShowArray) PSPutChar(job_.stm, '[');
            }
            if (code.value > 0xFF) piece += char(code.value >> 8);
            piece += char(code.value);
        }
        writePiece();
    }

    // Writes the operator that shows the current piece of the string. If the text operator of the document
    // also moves to the next line, only the first piece is written with this operator. The other pieces get
    // Tj, because otherwise each piece would be on a line of its own.
    void Show() {
        if (code_ == op::ShowArray) PSPutChar(job_.stm, ']');
        PSWriteCString(job_.stm, PDContentOperatorRow(code_)->keyword);
        if (code_ != op::ShowArray) code_ = op::ShowString;
    }

    void SelectPart(int part) {
        PSPrintf(job_.stm, "\n/%s %f Tf ", PartName(font_, part).c_str(), job_.machine->State().fontSize);
        part_ = part;
    }

    const PageJob& job_;
    PDFont* const font_;                  // null if the text uses the font of the procedure's caller
    const PrinterCodes* codes_ = nullptr; // null if the printer takes the codes of the document
    PDOperator code_;
    int part_ = 0;
};

} // namespace

void ContentWriter::WriteFont() {
    const LumObj dict = PDFontGetLumObj(PDTextGetFont(job_.machine));
    LumObjIsNull(dict) ? PSWriteCString(job_.stm, "/Helvetica ") : WriteNameOf(job_.stm, dict);
    PSWriteFixedSpace(job_.stm, job_.machine->State().fontSize);
    WriteOperator(op::Font);
}

void ContentWriter::WriteText(PDOperator code) {
    PDContentMachine* machine = job_.machine;
    const PDDrawState& state = machine->State();
    const bool hasFont = state.fontIndex != kNoFont;
    const PDTextShowRec* array = code == op::ShowArray ? machine->NextRecord<PDTextShowRec>() : nullptr;
    if (array && !hasFont && !settings_.inProcedure && !PDTextArrayHasCodes(machine->segment, *array)) return;
    PDFont* font = settings_.inProcedure && !hasFont ? nullptr : PDTextGetFont(machine);
    if (Survey* survey = font ? nullptr : Survey::Of(job_.tree)) survey->definesTextWithoutFont = true;
    // If the content has selected no font, PDTextGetFont has selected Helvetica. The job must select it, too.
    if (font && !hasFont) WriteFont();
    const bool isHidden = !state.seeThrough.ShowsLetters() && PDTextModeOf(state) == kTextFills;
    if (isHidden) {
        constexpr int kElements = 4; // this Tr, the one after the text, and their operands
        Count(kElements);
        PSPrintf(job_.stm, "%d Tr ", kTextInvisible);
    }
    if (code == op::SpacingNextLineShow) {
        PSWriteFixedSpace(job_.stm, machine->NextFixed());
        PSWriteFixedSpace(job_.stm, machine->NextFixed());
    }

    TextWriter text(job_, font, code);
    const auto addString = [&](uint16_t offset) {
        int length;
        uint8_t* bytes = machine->segment->String(offset, &length);
        text.AddString(bytes, length);
    };
    const uint16_t body = (array ? array : machine->NextRecord<PDTextShowRec>())->body;
    int elements = 0;
    if (code == op::ShowArray) {
        constexpr int kElementsInLine = 16;
        for (const PDOperand& part : machine->segment->At<PDArrayRec>(body)->Elements()) {
            part.kind == PDOperandKind::String ? addString(uint16_t(part.value))
                                               : text.AddNumber(part.Number());
            if (++elements % kElementsInLine == 0) PSWriteCRLF(job_.stm);
        }
        elements++;
    } else {
        addString(body);
    }
    text.Finish();
    if (isHidden) PSPrintf(job_.stm, "%d Tr\n", state.renderMode);
    Count(elements);
}

} // namespace print
