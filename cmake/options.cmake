# Compiler settings shared by everything that is built here.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

if(NOT CMAKE_BUILD_TYPE)
    set(CMAKE_BUILD_TYPE Release CACHE STRING "" FORCE)
endif()

# So set, checkouts in different folders share what was compiled, also with precompiled headers. The cache can't read the compiler's
# lists of headers where these escape a character, and would give all others this folder's.
find_program(CCACHE ccache)
if(CCACHE AND NOT CMAKE_SOURCE_DIR MATCHES "[ #$]")
    # It fails where it has no folder to write to, as for a service's account.
    execute_process(COMMAND ${CCACHE} ${CMAKE_CXX_COMPILER} -c ${CMAKE_CURRENT_LIST_DIR}/empty.cpp -o ${CMAKE_BINARY_DIR}/empty.o
        RESULT_VARIABLE no_cache OUTPUT_QUIET ERROR_QUIET)
endif()
if(no_cache EQUAL 0)
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_PCH_EXTSUM=1
        CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
endif()

set(CMAKE_CXX_FLAGS_RELEASE "-O2")
set(CMAKE_CXX_FLAGS_DEBUG "-O0 -g1")

add_compile_options(-Wall -Wextra -Wno-missing-field-initializers -Wno-unused-parameter)

# Records begin with list nodes and are reached through them.
add_compile_options(-fno-strict-aliasing)

# The physics must give the same bytes in every build: no fused multiply-add behind our back.
add_compile_options(-ffp-contract=off)

# Nobody replaces our functions when the program starts, or asks what a sum did to errno and the processor's flags.
add_compile_options(-fno-semantic-interposition -fno-math-errno -fno-trapping-math)

if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    add_compile_options(-Wno-stringop-truncation -Wno-format-truncation)
    # GCC 12 sees overruns in sums of std::string that have none. The real ones are for the address checker.
    add_compile_options(-Wno-array-bounds -Wno-restrict -Wno-stringop-overflow)
    # Offsets inside records with base classes are well defined on every compiler used here.
    add_compile_options($<$<COMPILE_LANGUAGE:CXX>:-Wno-invalid-offsetof>)
else()
    add_compile_options($<$<COMPILE_LANGUAGE:CXX>:-Wno-invalid-offsetof>)
endif()

set(HVN_SANITIZE "" CACHE STRING "Sanitizers, as -fsanitize= takes them")
if(HVN_SANITIZE)
    add_compile_options(-fsanitize=${HVN_SANITIZE} -fno-omit-frame-pointer -g1)
    add_link_options(-fsanitize=${HVN_SANITIZE})
    if(HVN_SANITIZE MATCHES "address")
        add_compile_definitions(HVN_ADDRESS_CHECKER)
    endif()
    if(HVN_SANITIZE MATCHES "undefined")
        add_compile_options(-fno-sanitize-recover=undefined -fno-sanitize=vptr)
    endif()
    if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
        # The instrumentation makes the compiler see empty values that don't exist.
        add_compile_options(-Wno-maybe-uninitialized -Wno-nonnull)
    endif()
endif()

option(HVN_FUZZ "Build the fuzz programs (needs clang)" OFF)
if(HVN_FUZZ)
    add_compile_options(-fsanitize=fuzzer-no-link)
    link_libraries(atomic)      # clang calls it for records of several words
endif()

find_program(LLD ld.lld)
if(LLD)
    add_link_options(-fuse-ld=lld)
endif()

include_directories(${CMAKE_SOURCE_DIR}/src)
find_package(Threads REQUIRED)
find_package(PkgConfig REQUIRED)

# Position-independent like a library also in programs, so that all can share one precompiled header.
set(CMAKE_CXX_COMPILE_OPTIONS_PIE -fPIC)

# hvn_precompiled(NAME header ...): for targets to reuse. The compiler's file differs each time it is made, so ccache is told
# what it was made of.
function(hvn_precompiled name)
    add_library(${name} OBJECT ${CMAKE_SOURCE_DIR}/cmake/empty.cpp)
    target_precompile_headers(${name} PRIVATE ${ARGN})
    file(CONFIGURE OUTPUT CMakeFiles/${name}.dir/cmake_pch.hxx.gch.sum CONTENT "${CMAKE_CXX_COMPILER_VERSION} ${GTest_VERSION} ${ARGN}")
endfunction()

hvn_precompiled(standard_headers
    <algorithm> <array> <atomic> <cmath> <cstdint> <cstdio> <cstring> <functional> <memory> <optional> <span> <string> <vector>)

set(INSTALLATION ${CMAKE_BINARY_DIR}/installation)

# Each system has folders of its own in there.
file(GLOB FONT_FOLDERS /usr/share/fonts/* /usr/share/fonts/*/* /usr/share/fonts/*/*/*)
