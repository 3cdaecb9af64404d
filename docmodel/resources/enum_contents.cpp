// Passes the elements that a content machine reports to the procedures of a client.
#include "docmodel/drawing/page_contents.h"
#include "docmodel/resources/enum_records.h"
#include "support/atom.h"

namespace {

// Connects the single element callback of a content machine with the client's table of procedures.
// The object lives on the stack of the function that starts the run, and its address travels
// through the machine as `data`.
class Enumeration {
public:
    Enumeration(const PDContentEnumProcs* procs, RTWord clientData, LumObj page)
        : procs_(procs), clientData_(clientData), page_(page) {}

    // Passes an element to the client's procedure for its kind. After a procedure has returned false, no more
    // are called. The machine ignores the result for inline images and the operators d0 and d1, so `goesOn_`
    // remembers it.
    static RTBool OnElement(PDContentMachine* machine, PDElementKind kind, int32_t element,
                            const Fixed* numbers, RTWord data) {
        auto* self = reinterpret_cast<Enumeration*>(data);
        // The order of the operands matters: once `goesOn_` is false, Report is not called again,
        // and the result stays false.
        self->goesOn_ = self->goesOn_ && self->Report(machine, kind, element, numbers);
        return self->goesOn_;
    }

private:
    template <class Proc, class... Arguments> static bool Call(Proc procedure, Arguments... arguments) {
        // A missing procedure counts as success, so elements that the client does not care about
        // never end the enumeration.
        return !procedure || procedure(arguments...);
    }

    bool Report(PDContentMachine* machine, PDElementKind kind, int32_t element, const Fixed* numbers) const {
        const auto graphic = [&](auto procedure, PDObjectKind objectKind) {
            // The record is a local variable, so the client's pointer to it dangles as soon as the
            // procedure has returned.
            PDGraphic record = {objectKind, kind, machine, element, page_};
            return Call(procedure, &record, clientData_);
        };
        switch (kind) {
        // Both kinds go to the same procedure. The record keeps `kind`, by which PDTextEnum later
        // tells a single string from an array.
        case kElementString:
        case kElementArray: return graphic(procs_->text, PDObjectKind::Text);
        case kElementPath: return graphic(procs_->path, PDObjectKind::Path);
        case kElementInlineImage: return graphic(procs_->image, PDObjectKind::InlineImage);
        case kElementXObject: return ReportXObject(machine, *PDContentMachineGetGState(machine, element));
        case kElementSave: return Call(procs_->save, clientData_);
        case kElementRestore: return Call(procs_->restore, clientData_);
        // d0 hands over its two numbers by value, while d1 passes on the machine's own pointer to
        // the numbers.
        case kElementGlyphWidth:
            return Call(procs_->glyphWidth, clientData_, FixedPoint{numbers[0], numbers[1]});
        case kElementGlyphBox: return Call(procs_->glyphBox, numbers, clientData_);
        }
        return true;
    }

    bool ReportXObject(PDContentMachine* machine, const PDXObjectRec& xobject) const {
        // The client gets a copy of the matrix, so changing it has no effect on the machine.
        FixedMatrix matrix = PDContentMachineGetState(machine).ctm.ToFixed();
        // A client's table may be too short to contain `beforeXObject`, so RT_HAS has to come
        // before the access. If the procedure returns false, `xobject` is not called for this
        // element either.
        if (RT_HAS(procs_, beforeXObject) && !procs_->beforeXObject(&matrix, clientData_)) return false;
        FixedRect box;
        Rect16ToFixedRect(&xobject.box, &box);
        return Call(procs_->xobject, RTAtomGetString(xobject.name), &box, clientData_);
    }

    const PDContentEnumProcs* const procs_;
    const RTWord clientData_;
    const LumObj page_;
    bool goesOn_ = true;
};

} // namespace

void PDPageEnumContents(PDPage* page, const PDContentEnumProcs* procs, RTWord clientData) {
    Enumeration enumeration(procs, clientData, PDPageGetLumObj(page));
    PDPageRunWithElementProc(page, Enumeration::OnElement, reinterpret_cast<RTWord>(&enumeration));
}

// Here `page` only goes into the records for the client. The names in the stream are looked up
// with `resources`, which the caller has to choose.
void PDEnumStreamContents(LumObj stream, LumObj resources, LumObj page, const PDContentEnumProcs* procs,
                          RTWord clientData) {
    Enumeration enumeration(procs, clientData, page);
    PDLumObjRunWithProc(stream, resources, Enumeration::OnElement, reinterpret_cast<RTWord>(&enumeration));
}
