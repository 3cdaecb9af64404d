/*
 * Connects the action handlers to the host: it registers their procedures and hands their texts
 * over in the host's buffers.
 */
#include "plugins/forms/actions/actions.h"

#include "plugins/forms/base/text.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/texts.h"
#include "viewer/app/app.h"

#include <cstring>

namespace forms {

void RegisterAction(UIActionHandlerProcs& procs, RTAtom type, int displayName) {
    // Changes the slots of `procs` in place, which must happen before the host gets its address
    // below.
    const auto wrap = [](auto&... slots) { ((slots = PlugSupCallback(slots)), ...); };
    wrap(procs.perform, procs.properties, procs.fillNewAction, procs.instructionsText, procs.buttonText,
         procs.helpText, procs.description, procs.effect);
    UIAppRegisterActionHandler(&procs, 0, RTAtomGetString(type), LoadText(displayName).c_str());
}

int32_t HandOut(const std::string& text, char* buffer, int32_t size) {
    if (!buffer) return int32_t(text.size());
    if (size <= 0) return 0;
    PlugSupStrCopy(buffer, text, size);
    // Counted in the buffer, because the copy can be shorter than the text.
    return int32_t(std::strlen(buffer));
}

int32_t HandOutString(int id, char* buffer, int32_t size) { return HandOut(LoadText(id), buffer, size); }

} // namespace forms
