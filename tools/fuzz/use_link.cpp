// Passes a data block of the link between browser and viewer to the decoders of both. Each decoded call is
// encoded again, so that all its arguments are read.
#include "plugins/web/link/print_request.h"
#include "plugins/web/link/protocol.h"
#include "tools/fuzz/use.h"

void UseLinkBlock(std::string_view input) {
    std::vector<char> memory(input.begin(), input.end()); // exact size, so that the sanitizer sees overruns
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
