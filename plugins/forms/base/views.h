// The documents that are open in the viewer, and messages to the user. Any action, hook or dialog may close a
// document, so code that runs one of them refers to the document by a ViewWatch.
#pragma once

#include "viewer/base/types.h"

#include <deque>
#include <string>
#include <vector>

namespace forms {

std::vector<UIDoc*> OpenViews();

// A pointer to an open document. It becomes null when the document is closed.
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

// While an object of this class exists, the views of `doc` are not redrawn after each change of a widget.
// They are redrawn once when the object is destroyed.
class ManyChanges {
public:
    explicit ManyChanges(PDDoc* doc);
    ~ManyChanges();

private:
    std::deque<ViewWatch> views_;
};

std::string ErrorText(RTErrorCode error);
// Shows the text of an error to the user. Shows nothing if `error` is 0, or if the work was stopped on
// purpose, for example because the user has canceled it.
void ShowError(RTErrorCode error);
// Shows a question, and returns whether the user answers Yes. `style` has flags for the message box, such as
// MB_WARNING for its icon.
bool Ask(const std::string& question, uint32_t style);
// Asks a question that contains the name of the server in `address`. Returns false if the user answers No, or
// if the address does not clearly name a server.
bool AskAboutServer(int question, const std::string& address);
// Asks a question, and returns whether the user answers Yes. `question` is its number in locale/strings.txt.
bool AskYesOrNo(int question, const std::string& argument = "");

} // namespace forms
