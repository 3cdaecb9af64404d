// Fills text, and collects text that becomes a clip. Both use masks of the glyphs, which the font services
// make.
//
// To fill text, the graphics library first calls PDTextMaskDirect. If the text server can draw the text
// without a mask, it does so in this call. Otherwise the call adds the text to the mask. The graphics library
// then paints the mask, unless nothing of the text is visible.
#include "content/device_matrix.h"
#include "content/draw/colors.h"
#include "content/text/draw_text.h"
#include "content/text/text_state.h"

namespace {

struct Masks : PDTextStore {
    FSTextMask paint;
    FSTextMask clip; // the text of a clip while State().textClipPending is true
};

Masks& MasksOf(PDContentMachine* machine) {
    std::unique_ptr<PDTextStore>& store = machine->tools->text;
    if (!store) store = std::make_unique<Masks>();
    return static_cast<Masks&>(*store);
}

constexpr double kLargestSmooth = 1023; // the largest font height in pixels

struct Sampling {
    int height; // the largest height of a line in pixels
    int across, down;
};
constexpr Sampling kSamplings[] = {{24, 8, 4}, {49, 4, 4}, {INT32_MAX, 4, 2}};

// Returns the height of an em. `matrix` converts from ems to pixels.
double EmHeight(const FixedMatrix& matrix) {
    return std::hypot(FixedToDouble(matrix.c), FixedToDouble(matrix.d));
}

bool PDTextShouldSmooth(PDContentMachine* machine, const FixedMatrix& matrix, PDFont* font) {
    if (machine->antialiasLevel == 0 || PDTextModeOf(machine->State()) & kTextClips) return false;
    FixedRect box;
    PDFontGetCachedBBox(font, &box);
    return (FixedToDouble(box.top) - FixedToDouble(box.bottom)) * EmHeight(matrix) <= kLargestSmooth;
}

// Returns the width of the font's stems for FSSampling::stemWeight. Fonts with thin stems are painted darker.
int StemWeight(PDFont* font, double pageScale) {
    const int stem = PDFontGetStemV(font);
    return stem ? int(std::clamp(pageScale * stem, 1.0, 64.0)) : 64;
}

FSSampling SamplingFor(PDFont* font, const FixedMatrix& matrix, double pageScale) {
    FixedRect box;
    PDFontGetCachedBBox(font, &box);
    const double line =
        FixedToDouble(std::max(box.top, kFixedOne)) - FixedToDouble(std::min(box.bottom, -kFixedHalf));
    const Sampling* sampling = kSamplings;
    while (std::ceil(line * EmHeight(matrix)) > sampling->height) sampling++;
    return {sampling->across, sampling->down, StemWeight(font, pageScale)};
}

struct Job {
    PDContentMachine* machine;
    const PDTextRequest* text; // null if no text is to be added
    FSTextMask& mask;
    bool gray = false;
    RTErrorCode error = 0;
};

FSTextRun RunOf(const Job& job, const DRWPort* port) {
    const PDTextRequest& text = *job.text;
    return {.font = text.font,
            .codes = text.layout.Codes(),
            .length = text.layout.Length(),
            .matrix = PDTextOnDevice(port, text.matrix),
            .advances = text.layout.Advances(),
            .onWork = [machine = job.machine](int64_t work) { PDTextCountWork(machine, work); }};
}

// Adds the text to the mask. Returns true if the mask need not be painted, because the text server has
// already drawn the text, or nothing of the text is visible.
bool LayIntoMask(Job& job, uint32_t flags, DRWPort* port, const Rect16& clip) {
    const FSTextRun run = RunOf(job, port);
    const bool smooth = flags & kDRWMaskSmooth && PDTextShouldSmooth(job.machine, run.matrix, run.font);
    const FSSampling sampling =
        smooth ? SamplingFor(run.font, run.matrix, job.machine->pageScale) : FSSampling();
    job.gray = sampling.IsGray();
    constexpr uint32_t kPlain = kDRWMaskPlainClip | kDRWMaskPlainColor;
    if (!job.gray && job.machine->deviceKind == 0 && (flags & kPlain) == kPlain &&
        FSTextServerShow(job.machine->textServer, run, clip))
        return true;
    job.mask.Begin(sampling, clip);
    job.mask.Add(run);
    return Rect16Empty(&job.mask.Box());
}

int32_t PDTextMaskDirect(const DRWMaskProcs*, void* data, uint32_t flags, DRWPort* port, const Rect16* clip,
                         const FixedMatrix*) {
    Job& job = *static_cast<Job*>(data);
    bool done = false;
    job.error = RTTry([&] { done = LayIntoMask(job, flags, port, *clip); });
    return done || job.error;
}

void PDTextMaskBounds(const DRWMaskProcs*, void* data, uint32_t, const FixedMatrix*, const Rect16* clip,
                      Rect16* box, int16_t* gray) {
    const Job& job = *static_cast<Job*>(data);
    Rect16Intersect(&job.mask.Box(), clip, box);
    *gray = job.gray;
}

void PDTextMaskFill(const DRWMaskProcs*, void* data, const FixedMatrix*, int16_t, uint8_t* rows,
                    const Rect16* box, int32_t rowBytes) {
    static_cast<const Job*>(data)->mask.Paint(rows, *box, rowBytes);
}

constexpr DRWMaskProcs kFillProcs = {PDTextMaskDirect, PDTextMaskBounds, PDTextMaskFill};

// Adds the text to the mask, and draws nothing.
int32_t AddToClip(const DRWMaskProcs*, void* data, uint32_t, DRWPort* port, const Rect16* clip,
                  const FixedMatrix*) {
    Job& job = *static_cast<Job*>(data);
    job.error = RTTry([&] {
        if (!job.machine->State().textClipPending) job.mask.Begin({}, *clip);
        job.mask.Add(RunOf(job, port));
    });
    return true;
}

int32_t NothingDirectly(const DRWMaskProcs*, void*, uint32_t, DRWPort*, const Rect16*, const FixedMatrix*) {
    return false;
}

constexpr DRWMaskProcs kAddToClipProcs = {AddToClip, nullptr, nullptr};
constexpr DRWMaskProcs kClipProcs = {NothingDirectly, PDTextMaskBounds, PDTextMaskFill};

} // namespace

FixedMatrix PDTextOnDevice(const DRWPort* port, const DoubleMatrix& text) {
    return PDDeviceMatrixOf(port).After(text).ToFixed();
}

static void Finish(const Job& job) {
    job.machine->tools->work.Spend(job.mask.TakeWork()); // raises an error if the text was too much work
    if (job.error == kErrorNotThereYet || job.error == kContentCanceled) Raise(job.error);
    if (job.error) PDContentReport(job.machine, job.error);
    if (job.mask.IsIncomplete())
        PDContentReportSimplified(job.machine, kContentNoGlyph,
                                  RTAtomGetString(PDFontGetNameAtom(job.text->font)));
}

void PDTextFill(PDContentMachine* machine, const PDTextRequest& text) {
    PDDrawSetFillColor(machine);
    DRWPort* port = machine->port;
    // DRWGetError also clears an earlier error of the port. Otherwise the port would draw nothing.
    machine->graphicsError |= DRWGetError(port) != 0;
    Job job = {machine, &text, MasksOf(machine).paint};
    DRWMask(port, &kFillProcs, &job, kDRWMaskPaint);
    // If there was too little memory, a mask with one bit for each pixel may still be possible.
    if (DRWGetError(port)) {
        const Fixed level = std::exchange(machine->antialiasLevel, 0);
        DRWMask(port, &kFillProcs, &job, kDRWMaskPaint);
        machine->antialiasLevel = level;
        machine->graphicsError |= DRWGetError(port) != 0;
    }
    Finish(job);
}

void PDTextClipAdd(PDContentMachine* machine, const PDTextRequest& text) {
    Job job = {machine, &text, MasksOf(machine).clip};
    if (PDTextHasDevice(machine)) DRWMask(machine->port, &kAddToClipProcs, &job, kDRWMaskClip);
    Finish(job);
    machine->State().textClipPending = true;
}

void PDTextClipApply(PDContentMachine* machine) {
    PDDrawState& state = machine->State();
    if (!state.textClipPending) return;
    state.textClipPending = false;
    if (!machine->IsDrawing() || !PDTextHasDevice(machine)) return;
    Job job = {machine, nullptr, MasksOf(machine).clip};
    DRWMask(machine->port, &kClipProcs, &job, kDRWMaskClip);
    job.mask.Begin({}, {}); // releases the glyphs
}
