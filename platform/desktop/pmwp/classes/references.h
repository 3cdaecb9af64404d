// Objects that represent others: shadows and drives.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"

class VELX_TYPE WPShadow : public WPAbstract {
public:
    WPObject* wpQueryShadowedObject(); // null if it no longer exists
    bool wpSetLinkToObject(WPObject* object);
    HOBJECT LinkHandle() const;

    WPObject* Target() override { return wpQueryShadowedObject(); }
    bool wpSetup(const SetupString& setup) override;
    bool wpSetupOnce(const SetupString& setup) override;
    std::string wpQueryTitle() override;
    HPOINTER wpQueryIcon() override;
    HWND wpViewObject(uint32_t view) override;
    bool wpDragOver(WPObject* dragged, uint16_t operation) override;
    bool wpDrop(WPObject* dragged, uint16_t operation) override;
    bool wpIsPrintable() override;
    bool wpPrintObject(const std::string& queue) override;

private:
    void SetLink(const SetupString& setup);
    std::string TargetFileName() const; // empty if it does not lead to a file
};

class VELX_TYPE WPDisk : public WPAbstract {
public:
    uint32_t wpQueryLogicalDrive() const; // 1 is A:
    WPFolder* wpQueryRootFolder();        // null when the drive is not ready

    std::vector<DETAIL> wpQueryDetailsData() override;
    HWND wpViewObject(uint32_t view) override;
    bool wpDragOver(WPObject* dragged, uint16_t operation) override;
    bool wpDrop(WPObject* dragged, uint16_t operation) override;
};
