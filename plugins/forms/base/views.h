// The viewer's documents, which any action, hook or dialog may close, and messages to their user.
#pragma once

#include "viewer/base/types.h"

#include <deque>
#include <string>
#include <vector>

namespace forms {

std::vector<UIDoc*> OpenViews();

// Holds a document for as long as that is open.
class ViewWatch {
public:
    explicit ViewWatch(UIDoc* doc);
    ~ViewWatch();
    ViewWatch(const ViewWatch&) = delete;

    UIDoc* Get() const { return doc_; }
    explicit operator bool() const { return doc_ != nullptr; }

    static void Forget(UIDoc* doc); // it is closed

private:
    UIDoc* doc_;
};

// While many widgets change, the views of a document do not follow each one, but are redrawn at the end.
class ManyChanges {
public:
    explicit ManyChanges(PDDoc* doc);
    ~ManyChanges();

private:
    std::deque<ViewWatch> views_;
};

std::string ErrorText(RTErrorCode error);
void ShowError(RTErrorCode error);                     // nothing for 0, and for what the user has canceled
bool Ask(const std::string& question, uint32_t style); // MB_WARNING and the like
// Names the server of an address, whole. False for one that has no clear server.
bool AskAboutServer(int question, const std::string& address);
bool AskYesOrNo(int question, const std::string& argument = ""); // the number of a string

} // namespace forms
