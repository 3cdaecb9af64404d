// The ordinals of the functions that DESKKIT exports.
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/keys/builders.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/names.h"
#include "desktop/tools/deskkit/rexx_functions.h"
#include "desktop/tools/deskkit/settings.h"
#include "desktop/tools/deskkit/stored_values.h"

// Programs that import by ordinal depend on these numbers, so a function must keep its number, and
// a new one needs a number that is still free both here and in function_list.h. The numbers need
// not be consecutive: 56, 59 and 60 are absent from the entries written out here. The casts to
// void* hide the signatures, so the compiler does not notice here if the parameters of a function
// change. FUNCTION must be defined before function_list.h is included, as it turns each item of
// that list into an entry, using the name and ordinal but not `exported`.
VELX_ORDINALS = {
    {1, (void*)pszGetObjectSettings},
    {2, (void*)GetWPProgramOptions},
    {3, (void*)GetWPAbstractOptions},
    {4, (void*)GetWPObjectOptions},
    {5, (void*)GetWPFsysOptions},
    {6, (void*)GetWPFolderOptions},
    {7, (void*)GetWPShadowOptions},
    {8, (void*)GetWPPaletteOptions},
    {9, (void*)GetWPFontPaletteOptions},
    {10, (void*)GetWPColorPaletteOptions},
    {11, (void*)GetWPProgramFileOptions},
    {12, (void*)GetPrintDestOptions},
    {13, (void*)GetWPRPrinterOptions},
    {14, (void*)GetWPDiskOptions},
    {15, (void*)GetWPDataFileOptions},
    {16, (void*)DumpObjectData},
    {50, (void*)fGetObjectClass},
    {51, (void*)GetObjectLocation},
    {52, (void*)ConvertTitle},
    {53, (void*)PathFromObject},
    {54, (void*)GetAllProfileNames},
    {55, (void*)GetProfileData},
    {57, (void*)GetEAValue},
    {58, (void*)SetEAValue},
    {61, (void*)MakeAbstractHandle},
    {62, (void*)MakeDiskHandle},
    {63, (void*)IsObjectDisk},
    {64, (void*)IsObjectAbstract},
    {65, (void*)Is21},
    {66, (void*)GetClassInfo},
    {67, (void*)MySetObjectData},
    {68, (void*)_rgLaunchPadObjects},
    {69, (void*)GetGenObjectValue},
    {70, (void*)GetPartName},
    {71, (void*)GetGenObjectValueSubValue},
    {72, (void*)fReadAllBlocks},
    {73, (void*)ResetBlockBuffer},
    {74, (void*)GetActiveHandles},
    {75, (void*)IsKite},
    {76, (void*)IsKite4},
    {77, (void*)GetObjectID},
    {78, (void*)MessageBox},
    {79, (void*)SetInis},
    {80, (void*)GetBaseClassString},
    {201, (void*)GetDeskKitVersion},
#define FUNCTION(name, exported, ordinal) {ordinal, (void*)name},
#include "desktop/tools/deskkit/function_list.h"
#undef FUNCTION
    {},
};
