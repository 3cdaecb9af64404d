// The window of a printer: the jobs in its queue, which can be held, released and deleted.
#include "platform/desktop/pmwp/classes/printers.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/spooler/spooler.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/lists/container.h"
#include "platform/windows/message.h"
#include "platform/windows/timer.h"

#include <array>

namespace platform::desktop {

namespace {

enum Control : uint32_t { kList = 10, kHold, kRelease, kDelete, kQueueHeld };
constexpr uint32_t kLookTimer = 1, kLookPeriod = 2000; // the spooler sends no notifications of its jobs

using Row = std::array<std::string, 3>;

struct Jobs {
    WPPrinter* printer;
    std::vector<uint16_t> ids;
    std::vector<Row> rows;
};
Jobs* JobsOf(HWND dialog) { return static_cast<Jobs*>(WinQueryWindowPtr(dialog, QWL_USER)); }

uint16_t SelectedJob(HWND dialog) {
    const size_t row = WinSendDlgItemMsg(dialog, kList, LM_QUERYSELECTION, LIT_FIRST, 0);
    return row < JobsOf(dialog)->ids.size() ? JobsOf(dialog)->ids[row] : 0;
}

void EnableButtons(HWND dialog) {
    for (Control button : {kHold, kRelease, kDelete}) WinEnableControl(dialog, button, SelectedJob(dialog));
}

void Look(HWND dialog) {
    Jobs& shown = *JobsOf(dialog);
    const std::string name = shown.printer->wpQueryQueueName();
    PrintQueueInfo queue;
    WinEnableControl(dialog, kQueueHeld, !SplQueryQueue(nullptr, name.c_str(), &queue));
    WinCheckButton(dialog, kQueueHeld, queue.status & PRQ3_PAUSED);

    std::vector<PrintJobInfo> jobs;
    SplEnumJob(nullptr, name.c_str(), &jobs);
    Jobs now = {shown.printer};
    for (const PrintJobInfo& job : jobs) {
        const std::string state = Text(TextId(kTextJobQueued + (job.status & PRJ_QSTATUS)));
        now.ids.push_back(job.id);
        now.rows.push_back(
            {OneLine(job.document), SizeText(job.size), job.status & PRJ_ERROR ? job.statusText : state});
    }
    if (now.ids != shown.ids || now.rows != shown.rows) {
        const uint16_t selected = SelectedJob(dialog);
        shown = now;
        WinSendDlgItemMsg(dialog, kList, CM_REMOVERECORD, LIT_END, 0);
        for (size_t i = 0; i < now.rows.size(); i++) {
            const char* texts[] = {now.rows[i][0].c_str(), now.rows[i][1].c_str(), now.rows[i][2].c_str()};
            WinSendDlgItemMsg(dialog, kList, CM_INSERTRECORD, LIT_END, WordOf(texts));
            if (i == 0 || now.ids[i] == selected) WinSendDlgItemMsg(dialog, kList, LM_SELECTITEM, i, true);
        }
    }
    EnableButtons(dialog);
}

void Act(HWND dialog, uint32_t control) {
    WPPrinter* printer = JobsOf(dialog)->printer;
    const std::string queue = printer->wpQueryQueueName();
    const auto onQueue = WinQueryButtonCheckstate(dialog, kQueueHeld) ? SplHoldQueue : SplReleaseQueue;
    const auto onJob = control == kHold ? SplHoldJob : control == kRelease ? SplReleaseJob : SplDeleteJob;
    const SPLERR error = control == kQueueHeld ? onQueue(nullptr, queue.c_str())
                                               : onJob(nullptr, queue.c_str(), SelectedJob(dialog));
    Look(dialog);
    if (error && error != SPLERR_NO_JOB) Complain(dialog, kTextSpoolerRefuses, printer);
}

MRESULT JobsProcedure(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_TIMER: return Look(dialog), 0;
    case WM_CONTROL:
        if (LowWord(mp1) == kList) EnableButtons(dialog);
        if (LowWord(mp1) == kQueueHeld) Act(dialog, kQueueHeld);
        return 0;
    case WM_COMMAND:
        if (LowWord(mp1) > kList) return Act(dialog, LowWord(mp1)), 0;
        [[fallthrough]];
    case WM_CLOSE: return WinDestroyWindow(dialog), 0;
    case WM_DESTROY:
        JobsOf(dialog)->printer->wpDeleteFromObjUseList({OPEN_CONTENTS, dialog});
        delete JobsOf(dialog);
        break;
    }
    return WinDefDlgProc(dialog, message, mp1, mp2);
}

} // namespace

} // namespace platform::desktop

HWND WPPrinter::wpOpen(uint32_t view) {
    using namespace platform::desktop;
    if (view != OPEN_CONTENTS || !ShellHasWindows() || IsFreed()) return WPAbstract::wpOpen(view);
    const HWND dialog = WinLoadDlg(HWND_DESKTOP, 0, JobsProcedure, ShellModule(), kDialogJobs, nullptr);
    if (!dialog) return 0;
    WinSetWindowPtr(dialog, QWL_USER, new Jobs{this});
    const std::string titles[] = {Text(kTextDocument), Text(kTextSize), Text(kTextState)};
    const CONTAINERCOLUMN columns[] = {
        {titles[0].c_str(), DT_LEFT}, {titles[1].c_str(), DT_RIGHT}, {titles[2].c_str(), DT_LEFT}};
    WinSendDlgItemMsg(dialog, kList, CM_SETCOLUMNS, WordOf(columns), std::size(columns));
    Look(dialog);
    WinStartTimer(dialog, kLookTimer, kLookPeriod);
    wpAddToObjUseList({view, dialog});
    wpRegisterView(dialog, OneLine(wpQueryTitle()));
    WinSetWindowPos(dialog, HWND_TOP, 0, 0, 0, 0, SWP_ZORDER | SWP_SHOW | SWP_ACTIVATE);
    return dialog;
}
