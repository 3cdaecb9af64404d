// For tests: a coroutine, which runs on its own stack and alternates with its caller on one thread.
#pragma once

#include <functional>
#include <sys/mman.h>
#include <ucontext.h>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
#endif

class TestFiber {
public:
    explicit TestFiber(std::function<void()> function) : function_(std::move(function)) {
        inner_.stack =
            mmap(nullptr, kStackSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_STACK, -1, 0);
        inner_.size = kStackSize;
        getcontext(&inner_.context);
        inner_.context.uc_stack = {.ss_sp = const_cast<void*>(inner_.stack), .ss_size = kStackSize};
        makecontext(&inner_.context, Run, 0);
    }
    ~TestFiber() {
#ifdef __SANITIZE_ADDRESS__
        __asan_unpoison_memory_region(inner_.stack, kStackSize);
#endif
        munmap(const_cast<void*>(inner_.stack), kStackSize);
    }
    TestFiber(const TestFiber&) = delete;
    TestFiber& operator=(const TestFiber&) = delete;

    void Resume() {
        running_ = this;
        Switch(outer_, inner_);
        running_ = nullptr;
    }
    void Yield() { Switch(inner_, outer_); } // called by the function itself
    bool Inside() const { return running_ == this; }
    bool Done() const { return done_; }

private:
    static constexpr size_t kStackSize = 32 << 20;

    struct Side {
        ucontext_t context = {};
        const void* stack = nullptr;
        size_t size = 0;
        void* sanitizerState = nullptr;
    };

    static void Run() {
        TestFiber& self = *running_;
        Arrived(self.inner_, self.outer_);
        self.function_();
        self.done_ = true;
        self.Yield();
    }

    // Switches to another stack. The address sanitizer must be told of each switch. This function does not
    // call swapcontext, because the sanitizer would warn about it nevertheless.
    static void Switch(Side& from, Side& to) {
        volatile bool back = false;
        getcontext(&from.context);
        if (back) return Arrived(from, to);
        back = true;
#ifdef __SANITIZE_ADDRESS__
        __sanitizer_start_switch_fiber(&from.sanitizerState, to.stack, to.size);
#endif
        setcontext(&to.context);
    }

    static void Arrived([[maybe_unused]] Side& here, [[maybe_unused]] Side& from) {
#ifdef __SANITIZE_ADDRESS__
        __sanitizer_finish_switch_fiber(here.sanitizerState, &from.stack, &from.size);
#endif
    }

    inline static TestFiber* running_ = nullptr;
    std::function<void()> function_;
    Side inner_, outer_;
    bool done_ = false;
};
