// Stands in for the word processor in tests. It logs its arguments and the documents that it receives in
// C:\TEXTORA.LOG, and reports each document as open. It ends if its last argument is /x, after a document
// whose name contains QUIT, or after a minute without documents.
#include "platform/control/files/drives.h"
#include "platform/desktop/objects.h"
#include "platform/ipc/queues.h"
#include "platform/ipc/shared_memory.h"

#include <fstream>

static void Note(const std::string& line) {
    std::ofstream(*platform::HostPath("C:\\TEXTORA.LOG"), std::ios::app) << line + '\n';
}

int main(int count, char** arguments) {
    std::string started = "started";
    for (int i = 1; i < count; i++) started += std::string(" [") + arguments[i] + ']';
    Note(started);
    HQUEUE queue = 0;
    if (started.ends_with("[/x]") || DosCreateQueue(&queue, QUE_FIFO, "\\QUEUES\\RETRIEVE\\LTX_FILE.QUE"))
        return 0;
    for (QueueElement element; DosReadQueue(queue, &element, 60'000) == NO_ERROR;) {
        if (platform::SharedBytesAt(element.data) < element.length) continue;
        const std::string path(static_cast<const char*>(element.data), element.length - 1);
        DosFreeMem(element.data);
        if (path.find("QUIT") != path.npos) break;
        WinSetObjectData(WinQueryObject(path.c_str()), "LTX_OPEN_FILE_HWND=1");
        Note("opened " + path);
    }
    DosCloseQueue(queue);
    Note("ended");
}
