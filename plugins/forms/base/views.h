// The open documents, and messages to the user. Any action, hook or dialog may close a document, so code that
// runs one must use a ViewWatch.
#pragma once

#include "viewer/base/types.h"

#include <deque>
#include <string>
#include <vector>

namespace forms {

std::vector<UIDoc*> OpenViews();

// A pointer to an open document, which becomes null when the document is closed.
class ViewWatch {
public:
    explicit ViewWatch(UIDoc* doc);
    ~ViewWatch();
    ViewWatch(const ViewWatch&) = delete;

    UIDoc* Get() const { return doc_; }
    explicit operator bool() const { return doc_ != nullptr; }

    static void Forget(UIDoc* doc); // must be called when `doc` is closed

private:
    UIDoc* doc_;
};

// While an object of this class exists, changes of widgets do not redraw the views of `doc`. Its destructor
// redraws them once.
class ManyChanges {
public:
    explicit ManyChanges(PDDoc* doc);
    ~ManyChanges();

private:
    std::deque<ViewWatch> views_;
};

std::string ErrorText(RTErrorCode error);
// Shows the text of an error, unless `error` is 0, or the work was stopped on purpose, for example by the
// user.
void ShowError(RTErrorCode error);
// Returns whether the user answers Yes. `style` has flags for the message box, such as MB_WARNING.
bool Ask(const std::string& question, uint32_t style);
// Asks a question that names the server in `address`. Returns false if the user answers No, or if the address
// does not clearly name a server.
bool AskAboutServer(int question, const std::string& address);
// Asks the question with this number in locale/strings.txt, and returns whether the user answers Yes.
bool AskYesOrNo(int question, const std::string& argument = "");

} // namespace forms
