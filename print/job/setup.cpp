/*
 * Writes the definitions that pages rely on: procedure sets, font programs, encodings and other
 * resources, either into the setup of the document or into that of a page. One writer serves both
 * places and decides for each entry of the resource tree whether it belongs where the writer
 * stands. In the document, font programs that work without the procedure sets can come first, then
 * the prologue, then everything else between entering and leaving the sets. A page has already
 * entered the sets when its definitions are written. Sets that a page turns out to need beyond the
 * prologue are added there and ended before the page leaves the others.
 */
#include "print/job/setup.h"

#include "fonts/font_services.h"
#include "print/procsets/procsets.h"

#include <functional>

namespace print {
namespace {

// --- Procedure sets ----------------------------------------------------------------------

class ProcSetWriter {
public:
    ProcSetWriter(RTStm* stm, PDPrintClient* client) : stm_(stm), client_(client), params_(*client->params) {}

    // Writes the sets in an order in which each can build on the earlier ones. The first line
    // leaves the old packing mode on the operand stack and the last setpacking takes it back, so
    // the sets in between must leave the stack as they found it.
    void WritePrologue(uint8_t needed) {
        const bool text = needed & kProcSetText, images = needed & kProcSetImage;
        if (!IsLevel1()) Write(procset::LevelCheck);
        PSPrintf(stm_,
                 "/currentpacking where{pop currentpacking true setpacking}if\nuserdict /PDF 85 dict put\n");
        Write(procset::Variables);
        PSPrintf(stm_, "PDFVars begin PDF begin\n");
        Write(procset::Utilities);
        if (IsLevel1()) Write(procset::Level1);
        if (params_.separations) {
            PSPrintf(stm_, "/_ColorSep5044? true dd\n");
            Write(procset::Separations);
        }
        Write(procset::Graphics);
        if (text) WriteText();
        if (images) WriteImages(needed);
        if (params_.fitToPage) Write(procset::FitToPage);
        // The dictionary PDF is on top here and becomes read-only, so whatever adds to it must be
        // written before this line.
        PSPrintf(stm_, "currentdict readonly pop\nend end\n/currentpacking where {pop setpacking}if\n");
        // InitAll and TermAll name only the sets written above, since any other name would be
        // undefined when a page runs them. TermAll goes through them in reverse: with text and
        // images, PDF PDFText PDFImage are started and PDFImage PDFText PDF are ended.
        PSPrintf(stm_, "PDFVars/InitAll{[PDF%s%s]{/initialize get exec}forall initgs%s}put\n",
                 text ? " PDFText" : "", images ? " PDFImage" : "", text ? " 0 Tr" : "");
        PSPrintf(stm_, "PDFVars/TermAll{[%s%sPDF]{/terminate get exec}forall}put\n",
                 images ? "PDFImage " : "", text ? "PDFText " : "");
    }

    void WriteText() {
        Write(procset::Text);
        // Each encoding follows an opening bracket and is handed to TE with its number, 0 for
        // MacRoman and 1 for WinAnsi. PDFText must be defined by then, so the text set comes
        // first.
        PSPrintf(stm_, "PDFText begin\n[");
        Write(procset::MacRomanEncoding);
        PSPrintf(stm_, "0 TE\n[");
        Write(procset::WinAnsiEncoding);
        PSPrintf(stm_, "1 TE\nend\n");
    }

    void WriteImages(uint8_t needed) {
        Write(procset::Images);
        // The sets for gray, color and indexed images are only for level 1, each if its bit is
        // set. The level 2 set follows at both levels.
        if (IsLevel1() && needed & kProcSetImageB) Write(procset::GrayImages);
        if (IsLevel1() && needed & kProcSetImageC) Write(procset::ColorImages);
        if (IsLevel1() && needed & kProcSetImageI) Write(procset::IndexedImages);
        Write(procset::Level2Images);
    }

private:
    bool IsLevel1() const { return params_.languageLevel < 2; }
    void Write(int32_t id) {
        // Whatever is still buffered goes out first, so the order stays right even if the client
        // writes to its destination without using this stream.
        Flush(stm_);
        client_->procSet(stm_, id, client_);
    }

    RTStm* const stm_;
    PDPrintClient* const client_;
    const PDPrintParams& params_;
};

// --- Fonts and resources -------------------------------------------------------------------

enum class FontPass { None, TrueType, Others, Type3, Encodings };

class DefinitionWriter {
public:
    // Creates a writer for the setup of `page`, or for the setup of the document if `machine` is null.
    DefinitionWriter(RTStm* stm, PDPrintClient* client, Survey& survey, int32_t page = 0,
                     PDContentMachine* machine = nullptr)
        : stm_(stm), client_(client), params_(*client->params), survey_(survey), page_(page),
          pageMachine_(machine), context_(client->doc) {}

    // If `fontPasses` is set, writes the font programs that do not need the procedure sets.
    void WriteEarlyPasses() {
        WritePass(FontPass::TrueType, "TrueType fonts");
        WritePass(FontPass::Others, "non-TrueType, non-Type-3 fonts");
    }

    void WriteRest() {
        WritePass(FontPass::Type3, "Type-3 fonts.");
        WritePass(FontPass::Encodings, "encodings");
        if (params_.fontPasses) PSPrintf(stm_, "%% No more fonts or encodings past this point.\n");
        // With passes, the fonts are complete by now, and this walk only adds the other resources.
        // Without them, it writes the fonts too, in the order of the tree.
        ForEachResource([this](PDRes* entry) {
            if (PDResGetCategoryName(entry) != atom::Font) return WriteResource(entry);
            if (!params_.fontPasses) WriteFont(entry, FontPass::None);
        });
    }

private:
    bool IsInPage() const { return pageMachine_ != nullptr; }

    template <class Visit> void ForEachResource(Visit visit) {
        // The visitor lives on the stack of this call, so its address is only valid until the
        // enumeration returns.
        const auto data = reinterpret_cast<RTWord>(&visit);
        IsInPage() ? PDResTreeEnumPageInOrder(survey_.tree.get(), page_, VisitResource<Visit>, data)
                   : PDResTreeEnumInOrder(survey_.tree.get(), VisitResource<Visit>, data);
    }

    void Define(PDRes* entry) {
        // A page uses the machine that replays its own content. The setup of the document has
        // none, and takes the machine of the page number stored in the entry.
        PDContentMachine* machine = IsInPage() ? pageMachine_ : context_.MachineOf(PDResGetPageNum(entry));
        PDPageEmitResourceDef(PDResGetLumObj(entry), PDResGetCategoryName(entry), client_->doc, stm_,
                              &params_, machine, survey_.tree.get());
    }

    bool BelongsHere(const PDRes* entry) const {
        switch (params_.resources) {
        // A color space used by three pages is not on just one page, so the setup defines it and
        // the pages skip it. A resource of a single page goes to that page instead.
        case kResourcesShared: return bool(PDResJustOnePage(entry)) == IsInPage();
        case kResourcesInPages: return IsInPage();
        case kResourcesNowhere: return false;
        // Other values select both places: the same color space is then defined four times, once
        // in the setup and once on each page.
        default: return true;
        }
    }

    void WriteResource(PDRes* entry) {
        constexpr int32_t kMostImageBytes = 4000;
        const RTAtom category = PDResGetCategoryName(entry);
        const LumObj object = PDResGetLumObj(entry);
        if (category == atom::ProcSet || category == atom::Page || !BelongsHere(entry)) return;
        // An image of 4000 bytes is still defined in advance, but one of 4001 is not.
        if (category == atom::XObject && PDResImageBytes(entry) > kMostImageBytes) return;
        if (client_->beforeResource) client_->beforeResource(stm_, category, "", object, client_);
        Define(entry);
        if (client_->afterResource) client_->afterResource(stm_, category, "", object, client_);
    }

    void WritePass(FontPass pass, const char* what) {
        if (!params_.fontPasses) return;
        PSPrintf(stm_, "%% Now emitting %s\n", what);
        ForEachResource([=, this](PDRes* entry) {
            if (PDResGetCategoryName(entry) == atom::Font) WriteFont(entry, pass);
        });
    }

    static FontPass PassOf(PDFont* font) {
        // Type 3 is known from the PDF font itself. For the rest, the kind reported for the actual
        // font decides, not the subtype in the file.
        if (PDFontGetSubtype(font) == atom::Type3) return FontPass::Type3;
        RTAtom kind;
        PDFontGetRef(font);
        FSGetFontInfo(font, nullptr, 0, &kind);
        return kind == atom::TrueType ? FontPass::TrueType : FontPass::Others;
    }

    void WriteFont(PDRes* entry, FontPass pass) {
        const JobFont* font = survey_.FindFont(PDResGetLumObj(entry));
        if (!font) return;
        const bool isType3 = PDFontGetSubtype(font->font) == atom::Type3;
        // A Type 3 font of which no character is shown needs neither a program nor an encoding.
        if (isType3 && survey_.Shown().CodesOf(font->font).empty()) return;
        const bool isHere = font->placement == (IsInPage() ? kFontsInPages : kFontsInSetup);
        if (isHere && (pass == FontPass::None || pass == PassOf(font->font))) WriteProgram(entry, *font);
        // The program of a font placed nowhere is left out, but its encoding is still needed. It
        // is written once, in the setup of the document.
        const bool encodingIsHere = isHere || (font->placement == kFontsNowhere && !IsInPage());
        if (encodingIsHere && (pass == FontPass::None || pass == FontPass::Encodings)) WriteEncoding(*font);
    }

    void WriteFontComment(const char* comment, const JobFont& font) {
        if (!params_.dscComments) return;
        PSPrintf(stm_, "%%%%%s: font ", comment);
        WriteCommentWord(stm_, font.ResourceName());
        PSWriteCRLF(stm_);
    }

    void WriteProgram(PDRes* entry, const JobFont& described) {
        PDFont* font = described.font;
        // A font that the job does not supply is only named in a comment, and the client
        // procedures around fonts are not called.
        if (!described.isSupplied) return WriteFontComment("IncludeResource", described);
        if (client_->beforeFont) client_->beforeFont(stm_, font, client_);
        WriteFontComment("BeginResource", described);
        if (PDFontGetSubtype(font) == atom::Type3) {
            // The glyphs of a Type 3 font are page content, so it is defined like a resource.
            // Other programs come from the client, again after a flush, and further parts follow
            // if the survey has printer codes for the font.
            Define(entry);
        } else {
            Flush(stm_);
            client_->downloadFont(stm_, font, client_);
            if (const PrinterCodes* codes = survey_.PrinterCodesOf(font)) DownloadParts(stm_, font, *codes);
        }
        if (params_.dscComments) PSPrintf(stm_, "%%%%EndResource\n");
        if (client_->afterFont) client_->afterFont(stm_, font, client_);
    }

    void WriteEncoding(const JobFont& described) {
        PDFont* font = described.font;
        if (client_->beforeEncoding) client_->beforeEncoding(stm_, font, client_);
        // Simple fonts get their changed encoding in any case, and widths only if the font is not
        // sent. A composite font that is sent needs nothing here.
        if (PDFontGetSubtype(font) != atom::Type0) {
            PSPrintf(stm_, "%% Begin encoding-delta\n");
            WriteReencoding(stm_, font, client_);
            if (!described.IsSent()) WriteWidths(stm_, font);
            PSPrintf(stm_, "%% End encoding-delta\n");
        } else if (!described.IsSent()) {
            // Stays null if comments are off, so the opening and closing comments are written
            // either both or not at all.
            const char* cmap = params_.dscComments ? PDFontGetEncodingName(font) : nullptr;
            if (cmap) {
                PSPrintf(stm_, "%%%%BeginResource: encoding\n%% ");
                WriteCommentText(stm_, cmap);
                PSWriteCRLF(stm_);
            }
            WriteCompositeFont(stm_, font, params_.useFontNames);
            if (cmap) PSPrintf(stm_, "%%%%EndResource\n");
        }
        if (client_->afterEncoding) client_->afterEncoding(stm_, font, client_);
    }

    RTStm* const stm_;
    PDPrintClient* const client_;
    const PDPrintParams& params_;
    Survey& survey_;
    const int32_t page_;
    PDContentMachine* const pageMachine_;
    ContextPage context_;
};

} // namespace

void EnterProcSets(RTStm* stm, const PDPrintParams& params) {
    // Pushes two dictionaries, which LeaveProcSets pops after TermAll. Both test the same
    // parameter, so calls in pairs keep the dictionary stack balanced.
    if (params.procSetState) PSPrintf(stm, "PDFVars begin PDF begin PDFVars/InitAll get exec\n");
}

void LeaveProcSets(RTStm* stm, const PDPrintParams& params) {
    if (params.procSetState) PSPrintf(stm, "PDFVars/TermAll get exec end end\n");
}

void WriteDocumentDefinitions(RTStm* stm, PDPrintClient* client, Survey& survey) {
    DefinitionWriter definitions(stm, client, survey);
    // Does nothing unless font passes are wanted. Since these programs precede the prologue, they
    // must not use its procedures.
    definitions.WriteEarlyPasses();
    // If the sets are not written, the lines below still refer to them, so they must come from
    // elsewhere.
    if (client->params->procSets == kProcSetsWritten)
        ProcSetWriter(stm, client).WritePrologue(survey.procSets);
    EnterProcSets(stm, *client->params);
    definitions.WriteRest();
    LeaveProcSets(stm, *client->params);
}

void WritePageDefinitions(RTStm* stm, PDPrintClient* client, Survey& survey, int32_t page,
                          PDContentMachine* machine) {
    DefinitionWriter definitions(stm, client, survey, page, machine);
    // The sets are not entered here, because BeginPage has done so. The machine must not be null,
    // or the writer would act as if it were in the setup of the document.
    definitions.WriteEarlyPasses();
    definitions.WriteRest();
}

LateProcSets::LateProcSets(RTStm* stm, PDPrintClient* client, const Survey& survey) : stm_(stm) {
    const PDPrintParams& params = *client->params;
    // Only a job that writes its own sets and enters them on each page can add to them here.
    if (params.procSets != kProcSetsWritten || !params.procSetState) return;
    // At PostScript level 1, images also need the procedure sets for gray, color and indexed images.
    const uint8_t forImages = params.languageLevel < 2 ? kAllImageProcSets : kProcSetImage;
    // The prologue follows what the pages declare, while this looks at what the content shows. At
    // level 1, a single missing image set is enough to write them all.
    text_ = survey.Shown().hasText && !(survey.procSets & kProcSetText);
    images_ = survey.Shown().hasImages && (survey.procSets & forImages) != forImages;
    if (text_) {
        ProcSetWriter(stm, client).WriteText();
        // InitAll does not name PDFText if the prologue had no text set, so it is started here.
        // When pages are saved, the restore at the end discards it, and the next page that needs
        // it writes it again.
        PSPrintf(stm, "PDFText/initialize get exec\n");
    }
    if (images_) {
        ProcSetWriter(stm, client).WriteImages(forImages);
        PSPrintf(stm, "PDFImage/initialize get exec\n");
    }
}

void LateProcSets::Leave() {
    // Ends the sets in reverse order. This must happen before LeaveProcSets, which ends the sets
    // of the prologue and pops their dictionaries.
    if (images_) PSPrintf(stm_, "PDFImage/terminate get exec\n");
    if (text_) PSPrintf(stm_, "PDFText/terminate get exec\n");
}

} // namespace print
