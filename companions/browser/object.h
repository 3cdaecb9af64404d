// A document that a plug-in shows: the instance, its window, and the streams that feed it.
//
// The plug-in's requests are only queued; Advance carries them out.
#pragma once

#include "companions/browser/directory.h"
#include "companions/browser/sources.h"

namespace browser {

struct Embedding {
    std::string href; // where a click on the object leads; empty if nowhere
};

// What an object needs from the page that contains it. Neither may destroy it.
class ObjectHost {
public:
    virtual ~ObjectHost() = default;
    virtual void GoTo(const std::string& url, DownloadPtr download) = 0; // null if it may not be fetched
    virtual void Tell(const std::string& message) = 0;
    virtual void Refuse(const std::string& reason) = 0; // of what the user has just asked for
};

class Object {
public:
    Object(ObjectHost* host, PlugIn* plugIn) : host_(host), plugIn_(plugIn) {}
    ~Object() { Close(); }
    Object(const Object&) = delete;

    // `saved` is what Close returned for an earlier object of this document. With `isReturn` the user wants
    // it as he has left it. False: the plug-in has refused.
    bool Open(HWND parent, const RECTL& place, const std::optional<Embedding>& embedding,
              const std::string& saved, bool isReturn);
    void Feed(const std::string& url, DownloadPtr download);
    std::string Close();

    bool Advance(); // returns whether it has done anything
    void Stop();
    void Place(const RECTL& place);
    bool Print(NPPrint* request);

    HWND Window() const { return window_; }
    bool ShowsSomething() const; // the plug-in has put a window into that
    bool IsBusy() const;

private:
    struct Stream {
        std::string url;
        DownloadPtr download;
        NPStream record = {};
        NPStreamType type = kNPNormalStream;
        bool isOpen = false, isOver = false;
        Span rest = {0, INT32_MAX}; // what is still to be written in order
        std::list<Span> ranges = {};
    };

    static const NPBrowserFunctions kFunctions;
    static Object* Of(NPP instance) { return static_cast<Object*>(instance->browserData); }
    static NPError RequestRead(NPStream* record, NPByteRange* ranges);
    NPError Ask(Request request, const char* target);

    bool Advance(Stream* stream);
    void Begin(Stream* stream);
    bool Write(Stream* stream, Span* span);
    void End(Stream* stream, NPReason reason);

    ObjectHost* const host_;
    PlugIn* const plugIn_;
    NPInstance instance_ = {nullptr, this};
    bool hasInstance_ = false;
    HWND window_ = 0;
    NPWindow placed_ = {};
    std::list<Stream> streams_;
    const Stream* offered_ = nullptr; // to the plug-in at this moment
    std::weak_ptr<Download> posted_;  // the latest, until its reply has been dealt with
    std::string postedTo_;
};

void AdvanceSoon(); // has every page advance

} // namespace browser
