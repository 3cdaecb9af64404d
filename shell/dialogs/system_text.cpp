/*
 * Reads the code page of the process and the metrics of the default font into one static record.
 * SystemText hands out this record by reference, so it holds empty values until InitSystemText has
 * run.
 */
#include "shell/dialogs/system_text.h"

#include "platform/control/text/code_page.h"
#include "platform/windows/drawing/device.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/paint.h"

namespace shell {

namespace {
SystemTextInfo systemText;
} // namespace

void InitSystemText() {
    systemText = {};
    systemText.codePage = platform::CodePage();
    for (size_t byte = 0; byte < systemText.leadBytes.size(); byte++) {
        systemText.leadBytes[byte] = platform::IsLeadByte(uint8_t(byte));
        if (systemText.leadBytes[byte]) systemText.doubleByteCodePage = systemText.codePage;
    }
    // No font is selected into this space, so the metrics describe its default font.
    const HPS space = GpiCreatePS(0);
    if (FONTMETRICS font; GpiQueryFontMetrics(space, &font)) {
        systemText.fontName = font.szFacename;
        systemText.fontSize = systemText.titleFontSize = int16_t(font.lEmHeight);
    }
    GpiDestroyPS(space);
}

const SystemTextInfo& SystemText() { return systemText; }

} // namespace shell
