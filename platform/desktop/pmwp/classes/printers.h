// Printer objects. Each stands for a queue of the spooler. The spooler keeps most of the settings.
#pragma once

#include "platform/desktop/pmwp/classes/files.h"

class VELX_TYPE WPPrinter : public WPAbstract {
public:
    std::string wpQueryQueueName();

    bool wpSetup(const SetupString& setup) override; // creates the queue if it is missing
    HWND wpOpen(uint32_t view) override;             // shows its jobs
    bool wpAddSettingsPages(HWND notebook) override;
    bool wpDragOver(WPObject* dragged, uint16_t operation) override;
    bool wpDrop(WPObject* dragged, uint16_t operation) override; // prints the object
};

// A folder that contains a WPPrinter for each queue.
class VELX_TYPE WPPrinters : public WPFolder {
public:
    std::vector<WPObject*> wpQueryContent() override;
};

// Returns the queue that programs use if they name no other, or an empty string if there is no queue.
VELX_TYPE std::string DefaultPrintQueue();

// A document that is being printed. While this object exists, a shutdown waits or asks the user, and the user
// cannot delete the document's file.
class VELX_TYPE PrintsDocument {
public:
    explicit PrintsDocument(const std::string& path);
    ~PrintsDocument();
    PrintsDocument(const PrintsDocument&) = delete;

    std::string Path() const;

    static std::vector<std::string> Paths();    // of documents being printed, in order
    static bool Needs(const std::string& path); // whether one lies at or inside `path`
    static void Renamed(const std::string& from, const std::string& to);

private:
    std::string path_;
};
