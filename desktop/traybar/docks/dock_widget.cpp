#include "desktop/traybar/docks/dock_widget.h"

#include "desktop/traybar/bar/status_bar.h"
#include "desktop/traybar/base/guard.h"
#include "desktop/traybar/docks/app_widget.h"
#include "platform/control/files/stored_file.h"
#include "platform/desktop/pmwp/classes/dragging.h"
#include "platform/desktop/pmwp/workplace/targets.h"
#include "platform/desktop/profiles.h"

#include <algorithm>
#include <cerrno>
#include <map>

namespace traybar {

namespace {

std::map<int32_t, DockWidget*>& Docks() {
    static auto* docks = new std::map<int32_t, DockWidget*>;
    return *docks;
}

int32_t NewIdentity() {
    static int32_t last = 0;
    return ++last;
}

// These functions return the object with the given handle, even if its file is missing now, or null if there
// is no such object. For a shadow, TargetOf returns the object to which the shadow leads.
WPObject* ObjectWithHandle(HOBJECT handle) {
    return Guarded<WPObject*>(nullptr, [&] { return wpclsQueryKnownObject(handle); });
}
WPObject* TargetOf(HOBJECT handle) {
    return Guarded<WPObject*>(nullptr, [&] { return wpclsQueryKnownTarget(handle); });
}

// The application (section) of the user profile that lists the shadow objects of each tray's buttons.
//
// Each tray also has a file with such a list, but all user profiles share this file. So the file can contain
// shadow objects of other user profiles. If a shadow object in the file is not found, the list in the user
// profile is checked. If that contains the shadow object, the object was deleted. Otherwise, it belongs to
// another user profile, and must stay in the file.
constexpr char kOwnShadows[] = "TrayDock:Shadows";

std::vector<HOBJECT> OwnShadows(int tray) {
    const platform::desktop::Profile user(HINI_USERPROFILE);
    return platform::Numbers(user.Read(kOwnShadows, std::to_string(tray)));
}

void NoteOwnShadows(int tray, const std::vector<HOBJECT>& shadows) {
    platform::desktop::Profile user(HINI_USERPROFILE, PRF_SYNC_LATER);
    user.Write(kOwnShadows, std::to_string(tray), platform::Bytes(shadows));
    user.Commit();
}

uint16_t AnswerToDrag(DRAGINFO* info) {
    for (uint32_t i = 0; const DRAGITEM* item = DrgQueryDragitemPtr(info, i); i++) {
        if (!(item->fsSupportedOps & DO_LINKABLE)) return DOR_NODROP;
        if (!DrgVerifyRMF(item, "DRM_OBJECT", nullptr)) return DOR_NEVERDROP;
    }
    return DrgQueryDragitemCount(info) ? DOR_DROP : DOR_NODROP;
}

} // namespace

DockWidget* FindDock(int tray) { return static_cast<DockWidget*>(TheBar->FindTray(tray)); }

DockWidget::DockWidget(const RECTL& area) : Tray(area), identity_(NewIdentity()) {
    Docks()[identity_] = this;
}
DockWidget::~DockWidget() { Docks().erase(identity_); }

DockWidget* DockWidget::WithIdentity(int32_t identity) {
    const auto found = Docks().find(identity);
    return found == Docks().end() ? nullptr : found->second;
}

bool DockWidget::IsOfOtherProfiles(HOBJECT shadow) {
    return std::ranges::any_of(Docks(), [&](const auto& dock) {
        return std::ranges::any_of(dock.second->missing_,
                                   [&](const auto& missing) { return missing.second == shadow; });
    });
}

std::string DockWidget::Name() {
    if (tray == 0 && name_.empty()) {
        SetName(LoadText(kTextFirstTray));
        flags |= DOCK_INUSE;
    }
    return name_;
}

void DockWidget::SetName(const std::string& name) { name_ = Shortened(name, kMaxTrayName); }

std::vector<AppWidget*> DockWidget::Buttons() const {
    std::vector<AppWidget*> row;
    for (const auto& button : buttons) row.push_back(static_cast<AppWidget*>(button.get()));
    return row;
}

void DockWidget::SizeChanged() {
    // The buttons are squares if there is enough room, otherwise they are narrower. A part of the tray always
    // stays empty, for clicks that show the next tray, and for dropped objects.
    const int32_t side = rect.yTop - rect.yBottom, count = int32_t(buttons.size());
    const int32_t length = std::clamp(rect.xRight - rect.xLeft - side, 0, count * (side + 1));
    for (int32_t i = 0; i < count; i++)
        buttons[size_t(i)]->rect = {rect.xLeft + 1 + i * length / count, rect.yBottom,
                                    rect.xLeft + (i + 1) * length / count, rect.yTop};
}

void DockWidget::Rearranged() {
    SizeChanged();
    if (visible) Invalidate();
}

void DockWidget::AddObject(HOBJECT handle, const POINTL* at) {
    WPObject* object = ObjectWithHandle(handle);
    if (!object) return;
    auto button = std::make_unique<AppWidget>(RECTL(), object);
    button->SetDock(this);
    InsertButton(std::move(button), at);
}

void DockWidget::AddUniqueObject(HOBJECT handle, const POINTL* at) {
    WPObject* target = TargetOf(handle);
    const auto standsForIt = [&](AppWidget* button) { return TargetOf(button->Handle()) == target; };
    if (target && std::ranges::none_of(Buttons(), standsForIt)) AddObject(handle, at);
}

// Inserts a button. Buttons from the same drop have no rectangle yet. The search for the position skips them,
// so that the dropped objects keep their order.
void DockWidget::InsertButton(std::unique_ptr<StatusObject> button, const POINTL* at) {
    const auto place = std::ranges::find_if(buttons, [&](const auto& other) {
        return at && other->rect != RECTL() && at->x < (other->rect.xLeft + other->rect.xRight) / 2;
    });
    buttons.insert(place, std::move(button));
    if (flags & DOCK_DROPPING) return;
    Rearranged();
    TheBar->ScheduleSave();
}

std::unique_ptr<StatusObject> DockWidget::TakeOut(const StatusObject* button) {
    const auto found = std::ranges::find(buttons, button, &std::unique_ptr<StatusObject>::get);
    if (found == buttons.end()) return nullptr;
    std::unique_ptr<StatusObject> taken = std::move(*found);
    buttons.erase(found);
    return taken;
}

void DockWidget::Remove(AppWidget* button) {
    TheBar->Retire(TakeOut(button));
    Rearranged();
    TheBar->ScheduleSave();
}

void DockWidget::RemoveObject(HOBJECT shadow) {
    for (AppWidget* button : Buttons())
        if (button->Handle() == shadow) Remove(button);
}

void DockWidget::RemoveDeadObjects() {
    for (AppWidget* button : Buttons())
        if (!TargetOf(button->Handle())) Remove(button);
}

void DockWidget::Clear() {
    for (auto& button : std::exchange(buttons, {})) TheBar->Retire(std::move(button));
    missing_.clear();
    Rearranged();
}

void DockWidget::ShowNextTray() {
    for (int step = 1; step < kTrayCount; step++) {
        const int next = (tray + step) % kTrayCount;
        if (!TheBar->IsTrayEnabled(next)) continue;
        TheBar->SelectTray(next);
        return TheBar->ScheduleSave();
    }
}

MRESULT DockWidget::DockDragOver(DRAGINFO* info) {
    const uint16_t answer = AnswerToDrag(info);
    TheBar->SetDropTarget(answer == DOR_DROP ? this : nullptr);
    return Words(answer, DO_LINK);
}

void DockWidget::DockDrop(DRAGINFO* info, POINTL at) {
    flags |= DOCK_DROPPING;
    Guarded([&] {
        if (!WidgetDragActive)
            for (WPObject* object : DraggedObjects(info)) AddObject(object->wpQueryHandle(), &at);
        else if (std::unique_ptr<StatusObject> moved = TakeOut(dragButton))
            InsertButton(std::move(moved), &at);
    });
    flags &= ~DOCK_DROPPING;
    Rearranged();
    TheBar->ScheduleSave();
}

DockWidgetConfig DockWidget::Contents() {
    DockWidgetConfig contents = {.name = Name()};
    contents.flags = flags & ~DOCK_DROPPING;
    // A shadow that no longer exists is left out. Otherwise the tray could show another object later: if the
    // shadow was never stored, for example because the disk was full, the next new object gets its handle.
    for (AppWidget* button : Buttons())
        if (!button->HasLostObject()) contents.shadows.push_back(button->Handle());
    for (const auto& [place, shadow] : missing_)
        contents.shadows.insert(
            contents.shadows.begin() + ptrdiff_t(std::min(place, contents.shadows.size())), shadow);
    return contents;
}

void DockWidget::SetContents(const DockWidgetConfig& contents) {
    Clear();
    SetName(contents.name);
    flags = contents.flags & ~DOCK_DROPPING;
    const std::vector<HOBJECT> own = OwnShadows(tray);
    for (HOBJECT shadow : contents.shadows) {
        auto button = std::make_unique<AppWidget>(RECTL());
        if (!button->RestoreRecord({.data = shadow})) {
            const bool isDeleted = std::ranges::count(own, shadow);
            if (!isDeleted && IsOfKind(shadow, platform::desktop::Kind::Abstract))
                missing_[buttons.size() + missing_.size()] = shadow;
            continue;
        }
        button->SetDock(this);
        buttons.push_back(std::move(button));
    }
    Rearranged();
}

void DockWidget::SaveRecord(WidgetRecord* record) {
    if (tray < 0) return;
    record->data = tray;
    const DockWidgetConfig contents = Contents();
    if (unread_ == contents) return;
    unread_.reset();
    if (!SaveBarFile(DockFileName(tray), EncodeDockFile(tray, contents)))
        return TheBar->Complain(kTextCannotWrite);
    std::vector<HOBJECT> own;
    for (AppWidget* button : Buttons()) own.push_back(button->Handle());
    NoteOwnShadows(tray, own);
}

bool DockWidget::RestoreRecord(const WidgetRecord& record) {
    tray = record.data < kTrayCount ? int(record.data) : -1;
    DockWidgetConfig contents = {flags, name_, {}};
    std::string bytes;
    const int error =
        tray < 0 ? ENOENT
                 : platform::ReadStoredFile(DockFileName(tray), kLargestBarFile, IsWholeDockFile, &bytes);
    if (!error) DecodeDockFile(bytes, &contents);
    const bool isUnreadable = error && error != ENOENT;
    SetContents(contents);
    if (isUnreadable) unread_ = Contents(), TheBar->Complain(kTextCannotRead);
    return true;
}

} // namespace traybar
