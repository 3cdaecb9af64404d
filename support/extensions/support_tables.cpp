#include "support/extensions/support_tables.h"

#include "support/atom.h"
#include "support/error.h"
#include "support/extensions/extension.h"
#include "support/files/file.h"
#include "support/files/stream.h"
#include "support/fixed_text.h"
#include "support/memory.h"
#include "support/startup.h"

namespace {

const HFTEntry coreEntries[] = {
#include "support/extensions/core_list.h"
};

const HFTEntry velxSupportEntries[] = {
#include "support/extensions/velx_support_list.h"
};

} // namespace

HFTDefinition coreTable = {"Core", 0x20000, 12, coreEntries};
HFTDefinition velxSupportTable = {"VelxSupport", 0x20002, 54, velxSupportEntries};

Fixed RTHFTClientFixedMul(Fixed a, Fixed b) { return FixedMul(a, b); }
Fixed RTHFTClientFixedDiv(Fixed a, Fixed b) { return FixedDiv(a, b); }
char* RTHFTClientFixedToCString(Fixed x, char* buffer, int32_t size, int16_t decimals) {
    return FixedToCString(x, buffer, size, decimals);
}
Fixed RTHFTClientCStringToFixed(const char* text) { return CStringToFixed(text); }
