/*
 * Prints the outline, then the transitions and annotations of the pages, then the articles,
 * straight to standard output. ShowNavigation leads through these parts and wraps them in Each, so
 * that damage in one place costs one line of output and not the rest. Titles, notes and file paths
 * pass through TextOf, which sizes the buffer, converts the encoding and removes line ends.
 * Bookmarks and link annotations share DescribeAction, which in turn uses DescribeDest for jumps
 * to a page.
 */
#include "tools/pagerun/navigation.h"

#include "docmodel/navigation/annotations.h"
#include "docmodel/navigation/bookmarks.h"
#include "docmodel/pages/transitions.h"
#include "docmodel/text/host_encoding.h"
#include "docmodel/text/text_utf8.h"
#include "platform/control/files/shown_names.h"
#include "support/error.h"
#include "tools/pagerun/opened.h"
#include "tools/pagerun/output.h"

#include <cstdio>
#include <unordered_set>

namespace {

// Returns the text that `get` writes into a buffer, in UTF-8 and on one line. Without a buffer, `get` must
// return the length of the text.
template <class Get> std::string TextOf(Get get) {
    // The first call asks for the length, the second fills the buffer. The extra byte is for the
    // terminating null: a title of 5 bytes gets 6, and the resize to the returned 5 cuts the null
    // off again.
    std::string text(size_t(get(nullptr, 0)) + 1, '\0');
    text.resize(size_t(get(text.data(), int32_t(text.size()))));
    const std::string utf8 = PDUnicodeToUtf8(text);
    // If the conversion from Unicode changed nothing, the text is taken to be in the encoding of
    // PDF documents and goes through the host encoding instead.
    return OneLine(utf8 == text ? platform::ShownUtf8(PDTextToHost(text)) : utf8);
}

std::string NumberText(Fixed number) {
    // With %g, six digits are kept, so even "-1.23457e-05" with its 12 characters fits.
    char text[20];
    snprintf(text, sizeof text, "%g", FixedToDouble(number));
    return text;
}

// `here` says that the destination lies in `doc` itself. A destination in another file is not
// resolved, because `doc` cannot tell where it leads.
std::string DescribeDest(PDViewDest dest, PDDoc* doc, bool here) {
    if (here) dest = PDViewDestResolve(dest, doc);
    if (!PDViewDestIsValid(dest)) return "nowhere";
    int32_t page;
    RTAtom fit;
    FixedRect rect;
    Fixed zoom;
    PDViewDestGetAttr(dest, &page, &fit, &rect, &zoom);
    std::string text = "page " + std::to_string(page + 1) + " " + RTAtomGetString(fit);
    for (Fixed number : {rect.left, rect.bottom, rect.right, rect.top})
        if (number != kDestUnchanged) text += " " + NumberText(number);
    return text;
}

std::string DescribeAction(PDAction action, PDDoc* doc) {
    if (!PDActionIsValid(action)) return "nothing";
    const RTAtom subtype = PDActionGetSubtype(action);
    std::string text = RTAtomGetString(subtype);
    if (subtype == atom::GoTo || subtype == atom::GoToR)
        text += " " + DescribeDest(PDActionGetDest(action), doc, subtype == atom::GoTo);
    const PDFileSpec file = PDActionGetFileSpec(action);
    if (PDFileSpecIsValid(file))
        text += " " + TextOf([=](char* buffer, int32_t size) {
                    // TextOf resizes its string to the returned length, so the second call must
                    // not report more than the buffer holds beside the null. The first call,
                    // without a buffer, needs the full length.
                    const int32_t length = PDFileSpecGetDIPath(file, buffer, size);
                    return buffer ? std::min(length, size - 1) : length;
                });
    return text;
}

// Calls `show`, which prints a part of the document. If this part is damaged, prints a line with the error,
// and continues.
template <class Show> void Each(Show show) {
    if (const RTErrorCode error = RTTry(show)) printf("  damaged: %08X\n", error);
}

void ShowOutline(PDDoc* doc) {
    const PDBookmark root = PDDocGetBookmarkRoot(doc);
    // The stack replaces recursion: it holds, for each open level, the item to visit next. A
    // deeply nested outline therefore cannot exhaust the call stack.
    std::vector<PDBookmark> todo = {PDBookmarkGetFirstChild(root)};
    if (PDBookmarkIsValid(todo.back())) printf("Outline\n");
    std::unordered_set<LumObj, LumObjHasher, LumObjSame> shown; // stops at links back to earlier items
    while (!todo.empty()) {
        const PDBookmark item = todo.back();
        // Ends a level at its last item, or at an item that was already printed, and goes on with
        // the level above.
        if (!PDBookmarkIsValid(item) || !shown.insert(item).second) {
            todo.pop_back();
            continue;
        }
        Each([&] {
            const std::string title =
                TextOf([=](char* buffer, int32_t size) { return PDBookmarkGetTitle(item, buffer, size); });
            // The depth is the size of the stack: 1 gives no indentation, 2 gives two blanks.
            printf("  %*s%s: %s\n", int(2 * todo.size() - 2), "", title.c_str(),
                   DescribeAction(PDBookmarkGetAction(item), doc).c_str());
        });
        // The sibling must replace the item before the child is pushed, since back() would then be
        // the child. Both steps stand outside Each, so an item with a damaged title still leads to
        // its children.
        todo.back() = PDBookmarkGetNext(item);
        todo.push_back(PDBookmarkGetFirstChild(item));
    }
}

void ShowAnnotation(PDAnnot annot, PDDoc* doc) {
    const RTAtom subtype = PDAnnotGetSubtype(annot);
    FixedRect rect;
    PDAnnotGetRect(annot, &rect);
    std::string text = RTAtomGetString(subtype);
    for (Fixed number : {rect.left, rect.bottom, rect.right, rect.top}) text += " " + NumberText(number);
    if (subtype == atom::Link) text += ": " + DescribeAction(PDLinkAnnotGetAction(annot), doc);
    if (subtype == atom::Text)
        text += ": " + TextOf([=](char* buffer, int32_t size) {
                    return PDTextAnnotGetContents(annot, buffer, size);
                });
    printf("  %s\n", text.c_str());
}

void ShowPageMarks(PDDoc* doc, int32_t index) {
    const PDPagePtr page(PDDocAcquirePage(doc, index));
    const int32_t count = PDPageGetNumAnnots(page.get());
    const PDTrans trans = PDPageGetTransition(page.get());
    if (count == 0 && !PDTransIsValid(trans)) return;
    printf("On page %d\n", index + 1);
    if (PDTransIsValid(trans))
        printf("  transition %s, %s s\n", RTAtomGetString(PDTransGetSubtype(trans)),
               NumberText(PDTransGetDuration(trans)).c_str());
    // Guards the annotations one by one, so that the ones after a damaged annotation still appear.
    for (int32_t i = 0; i < count; i++) Each([&] { ShowAnnotation(PDPageGetAnnot(page.get(), i), doc); });
}

} // namespace

void ShowNavigation(PDDoc* doc) {
    Each([=] { ShowOutline(doc); });
    for (int32_t i = 0; i < PDDocGetNumPages(doc); i++) Each([=] { ShowPageMarks(doc, i); });
    for (int32_t i = 0; i < PDDocGetNumThreads(doc); i++) {
        Each([=] {
            const PDThread thread = PDDocGetThread(doc, i);
            const std::string title = TextOf(
                [=](char* buffer, int32_t size) { return PDThreadGetInfo(thread, "Title", buffer, size); });
            printf("Article %s: %d parts\n", title.c_str(), PDThreadGetNumBeads(thread));
        });
    }
}
