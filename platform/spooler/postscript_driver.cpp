// The PostScript driver. It passes on the data of a job, but asks for the paper at the start of the job's
// setup, and names the paper in the comments at the start of the job. Otherwise, programs that show the job
// would cut it to the size of its pages.
#include "platform/spooler/drivers.h"

namespace platform::spooler {

namespace {

class PostScriptWriter : public JobWriter {
public:
    PostScriptWriter(JobFile& file, const Paper& paper) : file_(file), paper_(paper) {}

    void RawData(std::string_view data) override {
        while (isBeforeSetup_ && !data.empty()) {
            const size_t end = data.find_first_of("\r\n");
            const std::string_view piece = data.substr(0, end == data.npos ? end : end + 1);
            if (wantsMedia_ && piece != "\n") NameMedia();
            file_.Write(piece);
            data.remove_prefix(piece.size());
            if (line_.size() < kBeginSetup.size()) line_ += piece.substr(0, kBeginSetup.size());
            if (end != data.npos) EndLine();
        }
        file_.Write(data);
    }

    void End() override {
        if (file_.Size() == 0) throw JobError(SystemText(kTextNothingToPrint));
    }

private:
    static constexpr std::string_view kBeginSetup = "%%BeginSetup";

    void EndLine() {
        wantsMedia_ |= line_.starts_with("%!PS-Adobe-");
        if (line_.starts_with(kBeginSetup)) AskForPaper();
        if (line_.starts_with(kBeginSetup) || line_.starts_with("%%Page:")) isBeforeSetup_ = false;
        line_.clear();
    }

    std::string PaperSize() const {
        return std::to_string(paper_.width) + " " + std::to_string(paper_.height);
    }

    void NameMedia() {
        file_.Write("%%DocumentMedia: " + std::string(paper_.name) + " " + PaperSize() + " 0 () ()\n");
        wantsMedia_ = false;
    }

    void AskForPaper() {
        file_.Write("\n[{\n%%BeginFeature: *PageSize " + std::string(paper_.name) + "\n");
        file_.Write("1 dict dup /PageSize [" + PaperSize() + "] put setpagedevice\n");
        file_.Write("%%EndFeature\n} stopped cleartomark\n");
    }

    JobFile& file_;
    const Paper paper_;
    bool isBeforeSetup_ = true, wantsMedia_ = false;
    std::string line_; // the beginning of the current line
};

} // namespace

std::unique_ptr<JobWriter> NewPostScriptWriter(JobFile& file, const Settings& settings) {
    return std::make_unique<PostScriptWriter>(file, settings.GetPaper());
}

} // namespace platform::spooler
