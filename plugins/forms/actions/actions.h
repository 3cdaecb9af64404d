// The handlers of the actions that belong to forms, and what their dictionaries say.
#pragma once

#include "support/error.h"
#include "viewer/annots/action_handler.h"

namespace forms {

void FormsRegisterFieldActions(); // Hide and SetState, and the item "Set Page Action"
void RegisterResetAndImportActions();
void RegisterSubmitAction();

// The fields that a ResetForm or SubmitForm action is about.
struct FieldChoice {
    LumObj fields;       // an array of their dictionaries, or null for all
    bool exclude = true; // all but those
};
FieldChoice FormsResetActionGet(PDAction action);
void FormsResetActionSet(PDAction action, const FieldChoice& choice);

struct SubmitSettings : FieldChoice {
    std::string url;
    bool includeEmpty = false;
    bool urlEncoded = false; // as a web page does it, and not as FDF
};
SubmitSettings FormsSubmitActionGet(PDAction action);
void FormsSubmitActionSet(PDAction action, const SubmitSettings& settings);

// --- For the handlers ------------------------------------------------------------------------------

// Makes callbacks of the procedures in the record, which must live on.
void RegisterAction(UIActionHandlerProcs& procs, RTAtom type, int displayName);

// Copies as much as fits and returns that length; without a buffer, the whole length.
int32_t HandOut(const std::string& text, char* buffer, int32_t size);
int32_t HandOutString(int id, char* buffer, int32_t size);
template <int id> int32_t FixedText(char* buffer, int32_t size) { return HandOutString(id, buffer, size); }

// Raised after the user has refused something or was told of an error. The rest of the chain is not
// performed: it could ask the same a thousand times.
inline constexpr RTErrorCode kErrorChainEnded = RTMakeError(kSeveritySilent, 0, 3);

inline UIActionEffect StaysInside(PDAction, UIDoc*, char*, int32_t) { return kEffectInside; }

inline constexpr int kStringPlainFormat = 76;
inline constexpr int32_t kFlagExclude = 1;

} // namespace forms
