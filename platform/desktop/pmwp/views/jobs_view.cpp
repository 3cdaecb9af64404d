// The window of a printer: the jobs in its queue, which can be held, released and deleted.
#include "platform/desktop/pmwp/classes/printers.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/spooler/spooler.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/controls/lists/container.h"
#include "platform/windows/message.h"
#include "platform/windows/timer.h"

namespace platform::desktop {

namespace {

// Shows a printer's queue as a list and passes the user's commands to the spooler. Init sets up
// the columns, fills the list through Look and starts a timer that calls Look again. Look compares
// a fresh list of jobs with jobs_ and rebuilds the rows if they differ, so row numbers in the
// control match the indexes of jobs_. Clicks and commands meet in Act, which calls the spooler and
// then Look, so that the result shows at once. The printer lists the window among its views from
// wpOpen until WM_DESTROY.
class JobsView : public DialogWindow {
public:
    explicit JobsView(WPPrinter* printer) : printer_(printer) {}

private:
    enum : uint32_t { kList = 10, kHold, kRelease, kDelete, kQueueHeld };
    static constexpr uint32_t kLookTimer = 1, kLookPeriod = 2000; // the spooler reports no changes

    // Holds the texts as they are shown, so the default comparison in Look finds a change of state
    // or size as well as a job that has come or gone.
    struct Job {
        uint16_t id;
        std::string document, size, state;
        friend bool operator==(const Job&, const Job&) = default;
    };

    void Init() override {
        LiveWithWindow();
        const std::string titles[] = {Text(kTextDocument), Text(kTextSize), Text(kTextState)};
        const CONTAINERCOLUMN columns[] = {
            {titles[0].c_str(), DT_LEFT}, {titles[1].c_str(), DT_RIGHT}, {titles[2].c_str(), DT_LEFT}};
        Item(kList).Send(CM_SETCOLUMNS, WordOf(columns), std::size(columns));
        // Look sets the title when the jobs differ from jobs_. With an empty queue both are empty
        // at first, so the text for no jobs must be set here.
        ShowWhetherEmpty();
        Look();
        Item(kList).Select(0);
        EnableButtons();
        WinStartTimer(Window(), kLookTimer, kLookPeriod);
    }

    // Returns 0 if no row is selected. EnableButtons relies on this to disable the three job
    // buttons.
    uint16_t SelectedJob() const {
        const std::optional<int> row = Item(kList).Selection();
        return row ? jobs_[size_t(*row)].id : 0;
    }

    void ListSelect(int, uint32_t) override { EnableButtons(); }
    void EnableButtons() {
        for (uint32_t button : {kHold, kRelease, kDelete}) Item(button).Enable(SelectedJob());
    }

    std::vector<Job> JobsNow() const {
        std::vector<PrintJobInfo> queued;
        SplEnumJob(nullptr, printer_->wpQueryQueueName().c_str(), &queued);
        std::vector<Job> jobs;
        for (const PrintJobInfo& job : queued) {
            // The bits under PRJ_QSTATUS are added to the first text's number, so the state texts
            // must follow kTextJobQueued in the order of these values.
            const std::string state = Text(TextId(kTextJobQueued + (job.status & PRJ_QSTATUS)));
            jobs.push_back({job.id, OneLine(job.document), SizeText(job.size),
                            job.status & PRJ_ERROR ? job.statusText : state});
        }
        return jobs;
    }

    void ShowWhetherEmpty() {
        const std::string title = jobs_.empty() ? Text(kTextNoJobs) : "";
        Item(kList).Send(CM_SETTITLE, WordOf(title.c_str()));
    }

    // Updates the list of jobs. If the selected job has gone, none is selected, so that a second click on
    // Delete does not delete another one.
    void Look() {
        PrintQueueInfo queue;
        // A result of 0 means success, so the box is disabled while the queue cannot be queried.
        Item(kQueueHeld).Enable(!SplQueryQueue(nullptr, printer_->wpQueryQueueName().c_str(), &queue));
        Item(kQueueHeld).Check(queue.status & PRQ3_PAUSED);

        if (std::vector<Job> now = JobsNow(); now != jobs_) {
            // This must come before the records are removed and jobs_ is replaced, because
            // SelectedJob needs the old row and the old list.
            const uint16_t selected = SelectedJob();
            const DialogItem list = Item(kList);
            list.Send(CM_REMOVERECORD, LIT_END);
            jobs_ = std::move(now);
            ShowWhetherEmpty();
            for (int row = 0; const Job& job : jobs_) {
                const char* texts[] = {job.document.c_str(), job.size.c_str(), job.state.c_str()};
                list.Send(CM_INSERTRECORD, LIT_END, WordOf(texts));
                if (job.id == selected) list.Select(row);
                row++;
            }
        }
        EnableButtons();
    }

    void ButtonClicked(uint32_t id) override { Act(id); }
    void Command(uint32_t id) override { Act(id); }
    void Act(uint32_t control) {
        const std::string queue = printer_->wpQueryQueueName();
        const auto onQueue = Item(kQueueHeld).Checked() ? SplHoldQueue : SplReleaseQueue;
        const auto onJob = control == kHold ? SplHoldJob : control == kRelease ? SplReleaseJob : SplDeleteJob;
        const SPLERR error = control == kQueueHeld ? onQueue(nullptr, queue.c_str())
                                                   : onJob(nullptr, queue.c_str(), SelectedJob());
        // Update the list before the selection is tested: a deleted job is gone by then, and its
        // button can no longer keep the focus.
        Look();
        if (control != kQueueHeld && !SelectedJob()) Item(kList).Focus(); // the pressed button is disabled
        // SPLERR_NO_JOB is not reported. The job has left the queue since the last look, and the
        // list already shows this.
        if (error && error != SPLERR_NO_JOB) Complain(Window(), kTextSpoolerRefuses, printer_);
    }

    void Cancel() override { WinDestroyWindow(Window()); }

    bool Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override {
        if (message == WM_TIMER) Look();
        // The pair must equal the one that wpOpen added, because the entry is found by comparison.
        if (message == WM_DESTROY) printer_->wpDeleteFromObjUseList({OPEN_CONTENTS, Window()});
        return DialogWindow::Handle(message, mp1, mp2);
    }

    WPPrinter* const printer_;
    std::vector<Job> jobs_;
};

} // namespace

} // namespace platform::desktop

HWND WPPrinter::wpOpen(uint32_t view) {
    using namespace platform::desktop;
    if (view != OPEN_CONTENTS || !ShellHasWindows() || IsFreed()) return WPAbstract::wpOpen(view);
    const auto jobs = std::make_shared<JobsView>(this);
    if (!jobs->Load(0, ShellModule(), kDialogJobs)) return 0;
    wpAddToObjUseList({view, jobs->Window()});
    wpRegisterView(jobs->Window(), OneLine(wpQueryTitle()));
    jobs->BringToFront();
    return jobs->Window();
}
