// The functions in the host function table "Core", which every plug-in gets when it is set up (see
// support/extensions/hft.h).
//
// clang-format off
HFT_ENTRY(1, RTRaise)
HFT_ENTRY(2, RTPushExceptionFrame)
HFT_ENTRY(3, RTPopExceptionFrame)
HFT_ENTRY(4, RTGetExceptionErrorCode)
HFT_ENTRY(5, RTAtomFromString)
HFT_ENTRY(6, RTAtomExistsForString)
HFT_ENTRY(7, RTAtomGetString)
HFT_ENTRY(8, RTCallbackCreate)
HFT_ENTRY(9, RTCallbackDestroy_20)
HFT_ENTRY(10, RTGetHFTByNameAndVersion)
HFT_ENTRY(11, RTGetConfiguration)
HFT_ENTRY(12, RTCallbackDestroy)
