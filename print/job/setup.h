// Writes the procedure sets, fonts and resources of a print job into the setup of the document or of pages.
// Internal to print.
#pragma once

#include "print/job/survey.h"

namespace print {

// EnterProcSets opens the dictionaries of the procedure sets, and LeaveProcSets closes them. Both write
// nothing unless `procSetState` is set in `params`.
void EnterProcSets(RTStm* stm, const PDPrintParams& params);
void LeaveProcSets(RTStm* stm, const PDPrintParams& params);

void WriteDocumentDefinitions(RTStm* stm, PDPrintClient* client, Survey& survey);
// Writes fonts and resources into the setup of a page. Call EnterProcSets before.
void WritePageDefinitions(RTStm* stm, PDPrintClient* client, Survey& survey, int32_t page,
                          PDContentMachine* machine);

// Writes the procedure sets for text and images into the setup of a page that needs them, if the setup of the
// document lacks them. Call Leave at the end of the page to close the dictionaries of these procedure sets.
class LateProcSets {
public:
    LateProcSets(RTStm* stm, PDPrintClient* client, const Survey& survey);
    void Leave();

private:
    RTStm* const stm_;
    bool text_ = false, images_ = false;
};

} // namespace print
