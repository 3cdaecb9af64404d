// A plug-in that uses the function table "Forms". Its function Census lists the name, type, flags and value
// of each field.
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/files/save.h"
#include "objects/security/encryption.h"
#include "objects/streams/stream_data.h"
#include "plugins/forms/forms.h"
#include "support/extensions/plugin.h"

// Lists the fields of a form from outside the forms plug-in, through function tables. The viewer
// enters at PlugInMain, and goes on to Setup and then Import, which fills `lum` and `formsTable`.
// Census may be called only after that, because its calls go through these tables.
static HFT lum, formsTable;

// HFT_TABLE names the table through which the functions of the included list are called.
#define HFT_TABLE lum
#include "objects/lum_list.h"
#undef HFT_TABLE

#define HFT_TABLE formsTable
#include "plugins/forms/forms_list.h"
#undef HFT_TABLE

namespace {

std::string TextOf(LumObj value) {
    if (LumObjIs(value, kLumName)) return RTAtomGetString(LumNameValue(value));
    if (!LumObjIs(value, kLumString)) return "";
    int32_t length;
    const uint8_t* bytes = LumStringValue(value, &length);
    return {bytes, bytes + length};
}

// The type can be inherited: a kid without FT has the type of the nearest ancestor that has one.
LumObj TypeOf(LumObj dict) {
    const RTAtom key = RTAtomFromString("FT");
    while (!LumDictKnown(dict, key) && LumDictKnown(dict, atom::Parent))
        dict = LumDictGet(dict, atom::Parent);
    return LumDictGet(dict, key);
}

// `lines` is the address of the std::string that Census passes on as a number. Returning true lets
// the enumeration go on.
RTBool AddLine(FormField* field, RTWord lines) {
    *reinterpret_cast<std::string*>(lines) += std::string(FormsFieldGetName(field)) + " " +
                                              TextOf(TypeOf(FormsFieldGetLumObj(field))) + " " +
                                              std::to_string(FormsFieldGetFlags(field, kFieldFlagWord)) +
                                              " " + TextOf(FormsFieldGetValue(field)) + "\n";
    return true;
}

RTBool Import() {
    lum = RTFindTable("Lum");
    formsTable = RTGetHFTByNameAndVersion(RTAtomFromString("Forms"), kFormsTableVersion);
    return lum && formsTable;
}

RTBool Setup(int32_t, RTSetupData* data) {
    data->handshake = [](int32_t, RTHandshakeData* handshake) -> RTBool {
        handshake->name = RTAtomFromString("Census");
        handshake->importReplaceAndRegister = Import;
        return true;
    };
    return RTConnect(data);
}

} // namespace

VELX_API void Census(PDDoc* doc, std::string* lines) {
    // Without this call, fields that have no field object yet could be missing from the list.
    FormsDocLoadFields(doc);
    FormsEnumFields(doc, true, true, AddLine, reinterpret_cast<RTWord>(lines));
}

// Answers with the lower of the two versions, so a host older than this plug-in gets its own
// number back.
VELX_API RTBool PlugInMain(int32_t hostVersion, int32_t* version, RTSetupProc* setup) {
    *version = std::min(hostVersion, kHandshakeVersion);
    *setup = Setup;
    return true;
}
