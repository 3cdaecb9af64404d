// The functions in the table "NetJump", with their numbers. support/extensions/hft.h explains such tables.
//
// clang-format off
HFT_REPLACEABLE(kNetJumpRegisterDriver, NetJumpRegisterDriver)
HFT_REPLACEABLE(kNetJumpBeginProgress, NetJumpBeginProgress)
HFT_REPLACEABLE(kNetJumpUpdateProgress, NetJumpUpdateProgress)
HFT_REPLACEABLE(kNetJumpEndProgress, NetJumpEndProgress)
HFT_REPLACEABLE(kNetJumpGetApplication, NetJumpGetApplication)
HFT_REPLACEABLE(kNetJumpCheckCancel, NetJumpCheckCancel)
HFT_REPLACEABLE(kNetJumpOpenURL, NetJumpOpenURL)
