// The functions for REXX scripts: name, exported name and ordinal. The first registers the others in this
// order. The including file defines FUNCTION.
// Internal to desktop/tools/deskkit.

FUNCTION(DeskKitLoadFuncs, DESKKITLOADFUNCS, 59)
FUNCTION(DeskKitQueryObject, DESKKITQUERYOBJECT, 60)
FUNCTION(DeskKitFolderContent, DESKKITFOLDERCONTENT, 102)
FUNCTION(DeskKitUnloadByTrap, DESKKITUNLOADBYTRAP, 200)
FUNCTION(DeskKitVersion, DESKKITVERSION, 103)
FUNCTION(DeskKitSetObjectData, DESKKITSETOBJECTDATA, 104)
