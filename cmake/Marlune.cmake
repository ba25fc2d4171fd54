# What every folder of the tree builds with.
include_guard()

find_program(MARLUNE_CCACHE ccache)
if(MARLUNE_CCACHE AND NOT CMAKE_CXX_COMPILER_LAUNCHER)
  # Checkouts share what they have compiled, as long as no path of theirs gets into it.
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1
      CCACHE_SLOPPINESS=include_file_mtime,include_file_ctime ${MARLUNE_CCACHE})
endif()
add_compile_options(-ffile-prefix-map=${PROJECT_SOURCE_DIR}=.)

find_program(MARLUNE_MOLD mold)
if(MARLUNE_MOLD)
  add_link_options(-fuse-ld=mold)
endif()

find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)

add_compile_options(-Wall -Wextra -Wno-unused-parameter -Wno-multichar
                    -Wno-missing-field-initializers
                    "SHELL:-include ${PROJECT_SOURCE_DIR}/cmake/common_std.h")
# GCC's -O2 works on several pixels or points at once only where it costs no byte of code.
add_compile_options($<$<CONFIG:RelWithDebInfo>:-fvect-cost-model=dynamic>)
add_compile_options(-g1)
if(MARLUNE_SANITIZE)
  add_compile_options(-fno-omit-frame-pointer -fsanitize=address,undefined
                      -fno-sanitize-recover=undefined)
  add_link_options(-fsanitize=address,undefined)
endif()

# Not about what Qt 6.4 has no other way for.
set(MARLUNE_QT_WARNINGS QT_WARN_DEPRECATED_UP_TO=0x060400)

# marlune_library(<folder> [QT <components>] [PKG <pkg-config modules>] [LINK <libraries>]
#                 [EXCEPT <inner folder>] [HOT])
#
# Makes the library marlune_<folder> of all sources at or below the calling folder. QT and PKG are
# for the folder's own sources only unless its headers need them, in which case name them in LINK.
# HOT is for code whose tests compute much: it is optimised for them too.
#
# A library is linked whole, since the rows of its tables register themselves and nothing names them.
function(marlune_library name)
  cmake_parse_arguments(ARG "HOT" "EXCEPT" "QT;PKG;LINK" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp *.h)
  if(ARG_EXCEPT)
    list(FILTER sources EXCLUDE REGEX "^${ARG_EXCEPT}/")
  endif()
  add_library(marlune_${name} STATIC ${sources})
  target_link_options(marlune_${name} INTERFACE
    "LINKER:--whole-archive,$<TARGET_FILE:marlune_${name}>,--no-whole-archive")
  if(ARG_HOT AND MARLUNE_SANITIZE)
    target_compile_options(marlune_${name} PRIVATE -O1)
  endif()
  target_include_directories(marlune_${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(marlune_${name} PUBLIC ${ARG_LINK} Threads::Threads)
  foreach(module IN LISTS ARG_PKG)
    string(MAKE_C_IDENTIFIER "pkg_${module}" target)
    pkg_check_modules(${target} REQUIRED IMPORTED_TARGET GLOBAL ${module})
    target_link_libraries(marlune_${name} PRIVATE PkgConfig::${target})
  endforeach()
  if(ARG_QT)
    find_package(Qt6 REQUIRED COMPONENTS ${ARG_QT})
    list(TRANSFORM ARG_QT PREPEND Qt6::)
    target_link_libraries(marlune_${name} PRIVATE ${ARG_QT})
    target_compile_definitions(marlune_${name} PRIVATE QT_NO_KEYWORDS QT_NO_CAST_FROM_ASCII
                               ${MARLUNE_QT_WARNINGS})
    set_target_properties(marlune_${name} PROPERTIES AUTOMOC ON)
  endif()
endfunction()

# marlune_tests(<folder> [SHARDS <n>] [WINDOWS] [QT <components>] [PKG <modules>] [LINK <libraries>])
#
# Makes the program <folder>_tests of all sources below the calling folder and runs it as n tests
# of CTest, side by side. WINDOWS gives them an application object on Qt's offscreen platform.
function(marlune_tests name)
  cmake_parse_arguments(ARG "WINDOWS" "SHARDS" "QT;PKG;LINK" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp *.h)
  add_executable(${name}_tests ${sources})
  target_include_directories(${name}_tests PRIVATE ${PROJECT_SOURCE_DIR}/tests)
  if(ARG_WINDOWS)
    target_link_libraries(${name}_tests PRIVATE marlune_test_windows)
  else()
    target_link_libraries(${name}_tests PRIVATE marlune_test_main)
  endif()
  foreach(module IN LISTS ARG_PKG)
    string(MAKE_C_IDENTIFIER "pkg_${module}" target)
    pkg_check_modules(${target} REQUIRED IMPORTED_TARGET GLOBAL ${module})
    target_link_libraries(${name}_tests PRIVATE PkgConfig::${target})
  endforeach()
  if(ARG_QT)
    find_package(Qt6 REQUIRED COMPONENTS ${ARG_QT})
    list(TRANSFORM ARG_QT PREPEND Qt6::)
    target_link_libraries(${name}_tests PRIVATE ${ARG_QT})
    target_compile_definitions(${name}_tests PRIVATE ${MARLUNE_QT_WARNINGS})
  endif()
  target_link_libraries(${name}_tests PRIVATE marlune_${name} ${ARG_LINK})
  if(NOT ARG_SHARDS)
    set(ARG_SHARDS 1)
  endif()
  math(EXPR last "${ARG_SHARDS} - 1")
  foreach(shard RANGE ${last})
    set(test ${name})
    if(ARG_SHARDS GREATER 1)
      set(test ${name}.${shard})
    endif()
    add_test(NAME ${test} COMMAND ${name}_tests)
    set_tests_properties(${test} PROPERTIES TIMEOUT 900
      ENVIRONMENT "GTEST_TOTAL_SHARDS=${ARG_SHARDS};GTEST_SHARD_INDEX=${shard};GTEST_BRIEF=1")
  endforeach()
endfunction()

# marlune_race_tests(<name> <sources of the test and all that it needs>)
#
# Makes a program and a test of CTest that run under the thread sanitizer. They can't be linked with
# the libraries, which are built with other sanitizers.
function(marlune_race_tests name)
  add_executable(${name} ${ARGN})
  target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(${name} PRIVATE GTest::gmock_main)
  set_target_properties(${name} PROPERTIES
    COMPILE_OPTIONS "-Wall;-Wextra;-O1;-g1;-fsanitize=thread" LINK_OPTIONS "-fsanitize=thread")
  add_test(NAME ${name} COMMAND ${name})
  set_tests_properties(${name} PROPERTIES TIMEOUT 900 ENVIRONMENT "GTEST_BRIEF=1")
endfunction()

# marlune_bench(<name> [PKG <modules>] [LINK <libraries>])
#
# Makes the benchmark program <name>_bench of <name>_bench.cpp. A build for the tests only compiles
# it, which shows whether it still fits the program.
function(marlune_bench name)
  cmake_parse_arguments(ARG "" "" "PKG;LINK" ${ARGN})
  if(MARLUNE_BENCH)
    add_executable(${name}_bench ${name}_bench.cpp)
  else()
    add_library(${name}_bench OBJECT ${name}_bench.cpp)
  endif()
  target_link_libraries(${name}_bench PRIVATE ${ARG_LINK} benchmark::benchmark_main)
  foreach(module IN LISTS ARG_PKG)
    string(MAKE_C_IDENTIFIER "pkg_${module}" target)
    pkg_check_modules(${target} REQUIRED IMPORTED_TARGET GLOBAL ${module})
    target_link_libraries(${name}_bench PRIVATE PkgConfig::${target})
  endforeach()
endfunction()
