// Printer objects. Each stands for a queue of the spooler, which keeps all settings but the queue's name.
#pragma once

#include "platform/desktop/pmwp/classes/files.h"

class VELX_TYPE WPPrinter : public WPAbstract {
public:
    std::string wpQueryQueueName();

    bool wpSetup(const SetupString& setup) override; // makes the queue if it is missing
    HWND wpOpen(uint32_t view) override;             // its jobs
    bool wpAddSettingsPages(HWND notebook) override;
    bool wpDragOver(WPObject* dragged, uint16_t operation) override;
    bool wpDrop(WPObject* dragged, uint16_t operation) override; // the object prints itself
};

// Holds a WPPrinter for each queue.
class VELX_TYPE WPPrinters : public WPFolder {
public:
    std::vector<WPObject*> wpQueryContent() override;
};

// The queue that programs print to unless they are told another. Empty when there is none.
VELX_TYPE std::string DefaultPrintQueue();

// For class libraries that print one document after the other: while one of these exists, a shutdown waits,
// and the user cannot delete that file.
class VELX_TYPE PrintsDocument {
public:
    explicit PrintsDocument(const std::string& path);
    ~PrintsDocument();
    PrintsDocument(const PrintsDocument&) = delete;

    std::string Path() const; // where it is now

    static std::vector<std::string> Paths();    // of all, the first one first
    static bool Needs(const std::string& path); // of that file, or of a folder around one
    static void Renamed(const std::string& from, const std::string& to);

private:
    std::string path_;
};
