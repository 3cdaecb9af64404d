// The functions that DESKKIT provides to REXX scripts, with their names, exported names and ordinals. The
// first function registers the others, in this order. A new function needs an ordinal that is unused here and
// in ordinals.cpp. A file that includes this list must define the macro FUNCTION.
// Internal to desktop/tools/deskkit.

FUNCTION(DeskKitLoadFuncs, DESKKITLOADFUNCS, 59)
FUNCTION(DeskKitQueryObject, DESKKITQUERYOBJECT, 60)
FUNCTION(DeskKitFolderContent, DESKKITFOLDERCONTENT, 102)
FUNCTION(DeskKitUnloadByTrap, DESKKITUNLOADBYTRAP, 200)
FUNCTION(DeskKitVersion, DESKKITVERSION, 103)
FUNCTION(DeskKitSetObjectData, DESKKITSETOBJECTDATA, 104)
