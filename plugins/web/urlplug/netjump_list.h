// The table "NetJump". See support/extensions/hft.h; the declarations are in netjump.h.
//
// clang-format off
HFT_REPLACEABLE(kNetJumpRegisterDriver, NetJumpRegisterDriver)
HFT_REPLACEABLE(kNetJumpBeginProgress, NetJumpBeginProgress)
HFT_REPLACEABLE(kNetJumpUpdateProgress, NetJumpUpdateProgress)
HFT_REPLACEABLE(kNetJumpEndProgress, NetJumpEndProgress)
HFT_REPLACEABLE(kNetJumpGetApplication, NetJumpGetApplication)
HFT_REPLACEABLE(kNetJumpCheckCancel, NetJumpCheckCancel)
HFT_REPLACEABLE(kNetJumpOpenURL, NetJumpOpenURL)
