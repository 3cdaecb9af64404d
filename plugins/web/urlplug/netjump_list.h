// The entries of the table "NetJump". support/extensions/hft.h explains such lists.
//
// clang-format off
HFT_REPLACEABLE(kNetJumpRegisterDriver, NetJumpRegisterDriver)
HFT_REPLACEABLE(kNetJumpBeginProgress, NetJumpBeginProgress)
HFT_REPLACEABLE(kNetJumpUpdateProgress, NetJumpUpdateProgress)
HFT_REPLACEABLE(kNetJumpEndProgress, NetJumpEndProgress)
HFT_REPLACEABLE(kNetJumpGetApplication, NetJumpGetApplication)
HFT_REPLACEABLE(kNetJumpCheckCancel, NetJumpCheckCancel)
HFT_REPLACEABLE(kNetJumpOpenURL, NetJumpOpenURL)
