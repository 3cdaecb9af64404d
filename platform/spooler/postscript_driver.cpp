// The PostScript driver: the frame of the document structuring conventions around a program's raw
// data. What comes before the first page belongs to the job's setup.
#include "platform/spooler/drivers.h"

namespace platform::spooler {

namespace {

// A title comes from a document: it must not end its line.
std::string TitleText(const std::string& title) {
    constexpr size_t kLongest = 200;
    std::string text;
    for (const char c : title.substr(0, kLongest))
        text += c < ' ' || c > '~' || c == '(' || c == ')' || c == '\\' ? '_' : c;
    return "(" + text + ")";
}

class PostScriptWriter : public JobWriter {
public:
    PostScriptWriter(JobFile& file, const Paper& paper, const std::string& title)
        : file_(file), paper_(paper), title_(title) {}

    void RawData(std::string_view data) override {
        if (data.empty()) return;
        if (file_.Size() == 0) isFramed_ = !data.starts_with("%!");
        if (file_.Size() == 0 && isFramed_) WriteHeader();
        if (isFramed_ && isAtLineStart_ && data.starts_with("%%Page:") && pages_++ == 0)
            file_.Write("%%EndSetup\n");
        file_.Write(data);
        isAtLineStart_ = data.ends_with('\n') || data.ends_with('\r');
    }

    void End() override {
        if (file_.Size() == 0) throw JobError("There is nothing to print.");
        if (!isFramed_) return;
        if (!isAtLineStart_) file_.Write("\n");
        if (pages_ == 0) file_.Write("%%EndSetup\n");
        file_.Write("%%Trailer\n%%Pages: " + std::to_string(pages_) + "\n%%EOF\n");
    }

private:
    void WriteHeader() {
        const std::string size = std::to_string(paper_.width) + " " + std::to_string(paper_.height),
                          name = paper_.name;
        file_.Write("%!PS-Adobe-3.0\n"
                    "%%Title: " +
                    TitleText(title_) +
                    "\n"
                    "%%BoundingBox: 0 0 " +
                    size +
                    "\n"
                    "%%DocumentMedia: " +
                    name + " " + size +
                    " 0 () ()\n"
                    "%%Pages: (atend)\n"
                    "%%EndComments\n"
                    "%%BeginProlog\n"
                    "%%EndProlog\n"
                    "%%BeginSetup\n"
                    "[{\n"
                    "%%BeginFeature: *PageSize " +
                    name +
                    "\n"
                    "1 dict dup /PageSize [" +
                    size +
                    "] put setpagedevice\n"
                    "%%EndFeature\n"
                    "} stopped cleartomark\n");
    }

    JobFile& file_;
    const Paper& paper_;
    std::string title_;
    bool isFramed_ = false, isAtLineStart_ = true;
    int pages_ = 0;
};

} // namespace

std::unique_ptr<JobWriter> NewPostScriptWriter(JobFile& file, const Settings& settings,
                                               const std::string& title) {
    return std::make_unique<PostScriptWriter>(file, settings.GetPaper(), title);
}

} // namespace platform::spooler
