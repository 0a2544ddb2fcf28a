# Compiler options and functions that all build files use.

find_program(CCACHE ccache)
if(CCACHE)
    # All clones and build folders share the cache, except for debug builds: a debugger would open the sources of
    # whichever clone was compiled first.
    if(NOT CMAKE_BUILD_TYPE STREQUAL Debug)
        set(shared CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1)
    endif()
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env ${shared} ${CCACHE})
endif()
if(NOT CMAKE_CROSSCOMPILING)
    find_program(MOLD mold)
endif()
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

add_compile_options(-Wall -Wextra -Wpedantic)
if(PELMIX_TESTS)
    add_compile_options(-Werror)  # players may have other compilers with other warnings
endif()
add_compile_options(-Wnon-virtual-dtor -Wsuggest-override -fno-math-errno)
if(NOT CMAKE_SYSTEM_PROCESSOR STREQUAL x86_64)
    add_compile_options(-ffp-contract=off)  # all devices must round the numbers of a battle alike
endif()
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
    add_compile_options(-Wno-restrict)  # false alarms for every `"[" + text`
endif()
if(PELMIX_CHECKS)
    add_compile_options(-O1 -g1 -fno-omit-frame-pointer -fsanitize=address,undefined -fno-sanitize-recover=undefined)
    add_link_options(-fsanitize=address,undefined)
    add_library(checks OBJECT ${CMAKE_CURRENT_LIST_DIR}/Checks.cpp)
    link_libraries($<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,EXECUTABLE>:checks>)
endif()

find_package(PkgConfig REQUIRED)
if(ANDROID AND NOT DEFINED ENV{PKG_CONFIG_LIBDIR})
    message(FATAL_ERROR "Set PKG_CONFIG_LIBDIR to the folder of the Android packages. Without it, CMake would use this machine's.")
endif()
find_package(Threads REQUIRED)

# package_library(NAME MODULE...): defines the target PkgConfig::NAME for modules of pkg-config. Its headers are system
# headers, so they cause no warnings.
function(package_library name)
    pkg_check_modules(${name} REQUIRED QUIET IMPORTED_TARGET ${ARGN})
endfunction()

# source_library(NAME [LIBRARIES...]): a static library from all sources in the calling folder and its subfolders.
function(source_library name)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
    add_library(${name} STATIC ${sources})
    target_link_libraries(${name} PUBLIC ${ARGN})
endfunction()
