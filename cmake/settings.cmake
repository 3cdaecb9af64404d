# How everything is compiled, and where the results go.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Fixed-point results are defined to the bit, so no contraction and no fast maths.
# g++ 12 sees overlapping copies in the sum of a literal and a string: -Wno-restrict.
# On ARM, g++ prints a note for each function whose parameters g++ 9 passed differently: -Wno-psabi.
add_compile_options(-Wall -Wextra -Wshadow $<$<COMPILE_LANGUAGE:CXX>:-Wnon-virtual-dtor>
                    -Wno-missing-field-initializers -Wno-restrict -Wno-psabi
                    -ffp-contract=off -fno-math-errno)

option(STRICT "A warning is an error; for those who work on the system" OFF)
if(STRICT)
  set(CMAKE_COMPILE_WARNING_AS_ERROR ON)
endif()

# A module calls its own functions directly, and the loader has none of them to look up.
add_link_options(-Wl,-Bsymbolic-functions)

option(CHECKED "Build with the address and undefined-behavior sanitizers" OFF)
if(CHECKED)
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
  add_link_options(-fsanitize=address,undefined)
endif()

option(THREADS "Build with the thread sanitizer" OFF)
if(THREADS)
  add_compile_options(-fsanitize=thread)
  add_link_options(-fsanitize=thread)
endif()

add_library(libfuzzer INTERFACE) # empty unless FUZZING
option(FUZZING "With clang: let the code tell libFuzzer which ways it takes (tools/fuzz)" OFF)
if(FUZZING)
  # Traces of comparisons take more time than they save. The warnings that count are those of g++.
  add_compile_options(-fsanitize=fuzzer-no-link -fno-sanitize-coverage=trace-cmp -w)
  add_compile_options(-fsanitize-recover=undefined) # UBSAN_OPTIONS decide: one run can show all places
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=libclang_rt.fuzzer_no_main-${CMAKE_SYSTEM_PROCESSOR}.a
                  OUTPUT_VARIABLE LIBFUZZER OUTPUT_STRIP_TRAILING_WHITESPACE)
  target_link_libraries(libfuzzer INTERFACE ${LIBFUZZER})
  target_compile_definitions(libfuzzer INTERFACE HAVE_LIBFUZZER)
endif()

# Compiled files are shared between checkouts. ccache learns from the compiler which headers a file has,
# in place of a run of the preprocessor, and recognizes precompiled headers by the file .gch.sum.
find_program(CCACHE ccache)
if(CCACHE)
  set(launcher env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1
      CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_PCH_EXTSUM=1 ${CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${launcher})
  set(CMAKE_CXX_COMPILER_LAUNCHER ${launcher})
endif()

# The compiler does not list the files that an assembler file reads, because module_resources names them. Ninja
# misreads such a list if a folder has & or ' in its name, and would build the module again each time.
set(CMAKE_DEPFILE_FLAGS_ASM "")

# The standard library's headers take a third of the time of a first build, so the build for users compiles
# them once. The others don't, and so find a missing #include; they also have the warnings, since g++ 12 sees
# faults in precompiled headers that are none.
if(CMAKE_BUILD_TYPE STREQUAL "Release" AND NOT STRICT)
  set(headers <algorithm> <array> <cstdint> <cstring> <functional> <map> <memory> <optional> <span> <string>
              <string_view> <utility> <vector>)
  add_compile_options(-w)
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/generated/empty.cpp CONTENT "")
  add_library(standard-headers STATIC ${CMAKE_BINARY_DIR}/generated/empty.cpp)
  target_precompile_headers(standard-headers PRIVATE ${headers})
  target_compile_options(standard-headers PRIVATE -fpch-preprocess)
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/CMakeFiles/standard-headers.dir/cmake_pch.hxx.gch.sum
       CONTENT "${headers} ${CMAKE_CXX_COMPILER_VERSION}")
endif()
