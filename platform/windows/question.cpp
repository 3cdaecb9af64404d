#include "platform/windows/question.h"

#include "platform/control/clock.h"
#include "platform/windows/desk.h"
#include "platform/windows/host/user.h"
#include "platform/windows/layout.h"
#include "platform/windows/message.h"
#include "platform/windows/question_internals.h"
#include "platform/windows/screen.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session/members.h"
#include "platform/windows/tree.h"
#include "platform/windows/window_internals.h"

#include <algorithm>

namespace platform {

namespace {

// Times in milliseconds. A question window must be visible for kTimeToSee before it accepts input. After the
// host's window has come forward, a click within kAtOnce is taken to be the click that brought it forward.
constexpr uint64_t kTimeToSee = 700, kAtOnce = 50;

std::atomic<bool (*)()> documentIsCause{nullptr};

bool IsPainted(const Window* window) {
    if (!window->Visible() || window->updatesOff) return true;
    if (!window->update.Empty()) return false;
    for (const Window* child = window->top; child; child = child->below)
        if (!IsPainted(child)) return false;
    return true;
}

bool ShowsMore(const Question& question, const Area& shown) { return !(shown - question.seen).Empty(); }

void Look(Question& question, const Window* window) {
    if (!IsPainted(window)) return;
    Area shown = ShownOf(window);
    if (ShowsMore(question, shown)) question.grown = Milliseconds();
    if (!shown.Empty() && !question.first) question.first = question.grown;
    question.seen = std::move(shown);
}

Question* QuestionAround(const Window* window) {
    while (window && !(window->style & WS_QUESTION)) window = window->parent;
    if (!window) return nullptr;
    const auto found = std::ranges::find(TheDesk().questions, window->handle, &Question::window);
    return found == TheDesk().questions.end() ? nullptr : &*found;
}

// Whether a question window is hidden or lies below another one, as can happen if several programs ask at the
// same moment.
bool IsBelowAnother(Window* question) {
    if (ShownOf(question).Empty()) return true;
    const Window* over = TopLevel(question)->above;
    while (over && (!over->Visible() || !(over->style & WS_QUESTION) || Owns(question, over)))
        over = over->above;
    return over;
}

// Returns the time from which a question window accepts keys if `isKey` is true, or clicks if it is false.
uint64_t Opening(const Question& question, bool isKey) {
    const Desk& desk = TheDesk();
    const uint64_t active = isKey ? std::max(question.activated, desk.gotKeys) : 0;
    return std::max({question.grown, question.lost, desk.cameUp, active}) + kTimeToSee;
}

bool IsKeyPress(const Input& input) {
    const bool isModifier = input.key == VK_SHIFT || input.key == VK_CTRL || input.key == VK_ALT;
    return input.kind == Input::Key && !isModifier && !(input.flags & KC_KEYUP);
}

bool CanAnswer(const Input& input, const Window* target) {
    if (input.kind != Input::Key) return input.kind == Input::Press || input.kind == Input::Wheel;
    const bool isText = target && target->type->style & CS_TEXT && input.character >= ' ' &&
                        !(input.flags & (KC_CTRL | KC_ALT));
    return !isText && IsKeyPress(input);
}

} // namespace

void SetDocumentIsCause(bool (*isCause)()) { documentIsCause = isCause; }

bool DocumentIsCause() {
    const auto isCause = documentIsCause.load();
    return isCause && isCause();
}

void QuestionsShown() {
    auto& questions = TheDesk().questions;
    std::erase_if(questions, [](const Question& question) { return !TheDesk().Find(question.window); });
    for (Question& question : questions) Look(question, TheDesk().Find(question.window));
}

void QuestionActivated(HWND window) {
    Lock lock(TheDesk().mutex);
    if (Question* question = QuestionAround(TheDesk().Find(window))) question->activated = Milliseconds();
}

void NotePress(const Window* target, const Input& input) {
    Desk& desk = TheDesk();
    if (input.kind == Input::Press && target) {
        desk.input.isElsewhere = target->process;
        if (target->process) desk.input.pressedElsewhere = input.time;
    }
    if (!CanAnswer(input, target)) return;
    // Questions ignore clicks for a while after the host's window has come forward (`cameUp`). But if this
    // click has brought it forward, the user could see the question before the click. So `cameUp` is cleared,
    // and the click is not ignored for this reason.
    if (input.kind == Input::Press && input.pressed <= desk.cameUp + kAtOnce) desk.cameUp = 0;
    for (Question& question : desk.questions)
        if (input.pressed < Opening(question, input.kind == Input::Key))
            question.lost = std::max(question.lost, input.time);
}

bool ComesTooEarly(const Window* target, const Input& input) {
    Question* question = QuestionAround(target);
    Window* window = question ? TheDesk().Find(question->window) : nullptr;
    // A key never answers a question that is hidden or lies below another question, because the user may not
    // have seen it. The key only brings the question forward.
    if (window && IsKeyPress(input) && IsBelowAnother(window)) return NotifyToActivate(window->handle), true;
    if (!window || !CanAnswer(input, target)) return false;
    if (ScreenIsCurrent()) Look(*question, window);
    const bool isKey = input.kind == Input::Key;
    if (!question->first) return true;
    if (isKey && input.key == VK_ESC) return input.pressed < *question->first;
    return ShowsMore(*question, ShownOf(window)) || input.pressed < Opening(*question, isKey);
}

uint32_t WaitAfterLostPress(HWND window) {
    Lock lock(TheDesk().mutex);
    const Question* question = QuestionAround(TheDesk().Find(window));
    const uint64_t now = Milliseconds(), opening = question && question->lost ? Opening(*question, true) : 0;
    return uint32_t(opening > now ? opening - now : 0);
}

uint32_t TimeOfQuestions() {
    if (ScreenIsCurrent()) QuestionsShown();
    const uint64_t now = Milliseconds();
    uint64_t left = 0;
    for (const Question& question : TheDesk().questions) {
        const Window* window = TheDesk().Find(question.window);
        const Area shown = window ? ShownOf(window) : Area();
        if (shown.Empty()) continue;
        const uint64_t opening = ShowsMore(question, shown) ? now + kTimeToSee : Opening(question, true);
        left = std::max(left, opening > now ? opening - now : 0);
    }
    return uint32_t(left);
}

} // namespace platform
