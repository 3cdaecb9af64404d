// A block of the browser link goes through the decoders of both ends. Each call that comes of it is made into
// an event again, which reads all its arguments.
#include "plugins/web/link/print_request.h"
#include "plugins/web/link/protocol.h"
#include "tools/fuzz/use.h"

void UseLinkBlock(std::string_view input) {
    std::vector<char> memory(input.begin(), input.end()); // exactly as large, for the sanitizer
    const std::optional<EWHDataBlock> block = EWHDecodeBlock(memory);
    const std::optional<EWHEvent> received = block ? EWHEventOf(*block) : std::nullopt;
    if (!received) return;

    const EWHSender encode = [](EWHEvent event, std::string*) {
        std::string bytes(EWHEventSize(event), '\0');
        if (!EWHEncodeEvent(event, bytes) || !EWHDecodeEvent(bytes)) std::abort();
        for (const EWHEventParam& param : event.params) EWHDecodePrintRequest(param.data);
        return 0;
    };
    EWHViewerStub viewer(encode);
    EWHBrowserStub browser(encode);
    EWHDispatch(*received, block->reply, &viewer);
    EWHDispatch(*received, &browser);
}
