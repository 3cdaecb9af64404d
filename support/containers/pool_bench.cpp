#include "support/containers/pool.h"

#include <benchmark/benchmark.h>

// Allocates and frees 1,000 elements. The reported time is for one of them.
static void PoolElement(benchmark::State& state) {
    os_ElemPool* pool = os_newPool(24, 0, 0, 0, 0);
    void* elements[1000];
    while (state.KeepRunningBatch(1000)) {
        for (void*& element : elements) element = os_newElement(pool);
        for (void* element : elements) os_freeElement(pool, element);
    }
    os_freePool(pool);
}
BENCHMARK(PoolElement);
