// The objects that stand for others: shadows, drives, and the launch pad.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"

class VELX_TYPE WPShadow : public WPAbstract {
public:
    WPObject* wpQueryShadowedObject(); // null when it is gone
    bool wpSetLinkToObject(WPObject* object);
    HOBJECT LinkHandle() const;

    WPObject* Target() override { return wpQueryShadowedObject(); }
    bool wpSetup(const SetupString& setup) override;
    std::string wpQueryTitle() override;
    HPOINTER wpQueryIcon() override;
    HWND wpViewObject(uint32_t view) override;
    bool wpDragOver(WPObject* dragged, uint16_t operation) override;
    bool wpDrop(WPObject* dragged, uint16_t operation) override;
};

class VELX_TYPE WPDisk : public WPAbstract {
public:
    uint32_t wpQueryLogicalDrive() const; // 1 is A:
    WPFolder* wpQueryRootFolder();        // null when the drive is not ready

    HWND wpViewObject(uint32_t view) override;
    bool wpDragOver(WPObject* dragged, uint16_t operation) override;
    bool wpDrop(WPObject* dragged, uint16_t operation) override;
};

// Holds shadows, which lie in the hidden folder: drawer 0 is the pad itself. Its view shows them all.
class VELX_TYPE WPLaunchPad : public WPAbstract {
public:
    virtual std::vector<HOBJECT> wpQueryObjectList(uint32_t drawer);
    virtual bool wpSetObjectListFromObjects(uint32_t drawer,
                                            const std::vector<WPObject*>& objects); // adds them

    bool wpSetup(const SetupString& setup) override;
    bool wpFree() override;
    std::vector<WPObject*> wpQueryContent() override;
    bool wpDragOver(WPObject* dragged, uint16_t operation) override;
    bool wpDrop(WPObject* dragged, uint16_t operation) override;
};

// A table of colours or fonts.
class VELX_TYPE WPPalette : public WPAbstract {
public:
    bool wpSetup(const SetupString& setup) override;
};
