// The handlers of the actions for forms, and the settings in their dictionaries.
#pragma once

#include "support/error.h"
#include "viewer/annots/action_handler.h"

namespace forms {

void FormsRegisterFieldActions(); // Hide, SetState, and the menu item "Set Page Action"
void RegisterResetAndImportActions();
void RegisterSubmitAction();

// The fields that a ResetForm or SubmitForm action resets or sends.
struct FieldChoice {
    LumObj fields;       // an array of dictionaries or full names, or null for all fields
    bool exclude = true; // The action applies to all fields except `fields`.
};
FieldChoice FormsResetActionGet(PDAction action);
void FormsResetActionSet(PDAction action, const FieldChoice& choice);

struct SubmitSettings : FieldChoice {
    std::string url;
    bool includeEmpty = false;
    bool urlEncoded = false; // The data is sent in the format of web forms, not as FDF.
};
SubmitSettings FormsSubmitActionGet(PDAction action);
void FormsSubmitActionSet(PDAction action, const SubmitSettings& settings);

// --- For the handlers ------------------------------------------------------------------------------

// Registers the handler for a type of actions. Replaces the procedures in `procs` by addresses that the host
// can call. `procs` must remain valid.
void RegisterAction(UIActionHandlerProcs& procs, RTAtom type, int displayName);

// Copies as much of `text` to `buffer` as fits, and returns the copied length. If `buffer` is null, returns
// the length of `text`.
int32_t HandOut(const std::string& text, char* buffer, int32_t size);
int32_t HandOutString(int id, char* buffer, int32_t size);
template <int id> int32_t FixedText(char* buffer, int32_t size) { return HandOutString(id, buffer, size); }

// The error that ends a chain of actions after the user has refused something or was told of an error.
// Otherwise the next actions of the chain could ask the same question again and again.
inline constexpr RTErrorCode kErrorChainEnded = RTMakeError(kSeveritySilent, 0, 3);

inline UIActionEffect StaysInside(PDAction, UIDoc*, char*, int32_t) { return kEffectInside; }

inline constexpr int kStringPlainFormat = 76;
inline constexpr int32_t kFlagExclude = 1;

} // namespace forms
