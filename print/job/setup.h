// The procedure sets, fonts and resources of a job, each in the setup in which its parameters want it: that
// of the document, or that of each page which uses it.
// Internal to print.
#pragma once

#include "print/job/survey.h"

namespace print {

// Around whatever uses the procedure sets, if the parameters say so.
void EnterProcSets(RTStm* stm, const PDPrintParams& params);
void LeaveProcSets(RTStm* stm, const PDPrintParams& params);

void WriteDocumentDefinitions(RTStm* stm, PDPrintClient* client, Survey& survey);
// Inside the procedure sets.
void WritePageDefinitions(RTStm* stm, PDPrintClient* client, Survey& survey, int32_t page,
                          PDContentMachine* machine);

// A page can have text or images that are declared neither in its resources nor in their list of procedure
// sets. Then it brings these sets along, and is inside them until it leaves.
class LateProcSets {
public:
    LateProcSets(RTStm* stm, PDPrintClient* client, const Survey& survey);
    void Leave();

private:
    RTStm* const stm_;
    bool text_ = false, images_ = false;
};

} // namespace print
