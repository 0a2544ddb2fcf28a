# What every folder's build file uses: the compiler's settings, the packages, and one way to make a library.

find_program(CCACHE ccache)
if(CCACHE)
    # The same source in another folder is the same source: clones and build folders share the cache.
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
                                    ${CCACHE})
endif()
if(NOT CMAKE_CROSSCOMPILING)
    find_program(MOLD mold)
endif()
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

add_compile_options(-Wall -Wextra -Wpedantic)
if(PELMIX_TESTS)
    add_compile_options(-Werror)  # for who only plays, a false alarm of another compiler is no reason to stop
endif()
add_compile_options(-Wnon-virtual-dtor -Wsuggest-override -fno-math-errno)
if(NOT CMAKE_SYSTEM_PROCESSOR STREQUAL x86_64)
    add_compile_options(-ffp-contract=off)  # or a phone would round battles in its own way
endif()
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
    add_compile_options(-Wno-restrict)  # a false alarm of this compiler at every `"[" + text`
endif()
if(PELMIX_CHECKS)
    add_compile_options(-O1 -g1 -fno-omit-frame-pointer -fsanitize=address,undefined -fno-sanitize-recover=undefined)
    add_link_options(-fsanitize=address,undefined)
    add_library(checks OBJECT ${CMAKE_CURRENT_LIST_DIR}/Checks.cpp)
    link_libraries($<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,EXECUTABLE>:checks>)
endif()

find_package(PkgConfig REQUIRED)
if(ANDROID AND NOT DEFINED ENV{PKG_CONFIG_LIBDIR})
    message(FATAL_ERROR "PKG_CONFIG_LIBDIR must name the packages made for the phone, or this machine's are taken")
endif()
find_package(Threads REQUIRED)

# package_library(NAME MODULE...): an imported target NAME for pkg-config's modules, their headers taken as
# system headers, so that our warnings speak of our code only.
function(package_library name)
    pkg_check_modules(${name} REQUIRED QUIET IMPORTED_TARGET ${ARGN})
endfunction()

# room_library(NAME [LIBRARIES...]): a static library of all sources below the calling folder.
function(room_library name)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
    add_library(${name} STATIC ${sources})
    target_link_libraries(${name} PUBLIC ${ARGN})
endfunction()
