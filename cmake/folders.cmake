# Targets for folders of code. All .cpp files of a folder are found automatically.

set(COMMON_HEADERS <algorithm> <cmath> <cstdint> <functional> <limits> <map> <memory> <optional> <span> <string>
    <string_view> <unordered_map> <utility> <variant> <vector>)
precompiled_headers(common_headers HEADERS ${COMMON_HEADERS})
# Half of the CPU time of a match is spent in these folders.
set(OPTIMISED_FOLDERS engine/math engine/object engine/physics engine/render)
precompiled_headers(optimised_headers HEADERS ${COMMON_HEADERS})
target_compile_options(optimised_headers PRIVATE -O2)

# The engine and the game are shared libraries, so that a changed file is linked only once, and not into every program.
add_library(engine SHARED)
add_library(game SHARED)
target_link_libraries(game PRIVATE engine)
add_link_options(LINKER:-z,defs)         # reports undefined symbols, as the engine must not need the game
add_link_options(LINKER:--no-as-needed)  # some programs use only the registered types of the game, by name

# Each folder is an object library in one of the two, so that files which only register types are linked too.
function(code_folder path)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${path}/*.cpp)
  string(REPLACE "/" "_" name ${path})
  if(name STREQUAL path)
    string(APPEND name _code) # a program has the folder's own name
  endif()
  add_library(${name} OBJECT ${sources})
  target_link_libraries(${name} PRIVATE ${ARGN})
  if(path IN_LIST OPTIMISED_FOLDERS)
    target_compile_options(${name} PRIVATE -O2)
    target_precompile_headers(${name} REUSE_FROM optimised_headers)
  else()
    target_precompile_headers(${name} REUSE_FROM common_headers)
  endif()
  set(library engine)
  if(path MATCHES "^game/")
    set(library game)
  endif()
  target_link_libraries(${library} PRIVATE ${name} ${ARGN})
  list(TRANSFORM ARGN REPLACE "(.+)" "$<LINK_ONLY:\\1>" OUTPUT_VARIABLE wrapped)
  target_link_libraries(${library} INTERFACE ${wrapped}) # tests use these libraries directly
endfunction()

function(link_code name)
  set(code engine game)
  if(name MATCHES "^(server|relay_load|test_(engine|server)|fuzz_)")
    set(code engine)
  endif()
  target_link_libraries(${name} PRIVATE ${code} ${ARGN})
endfunction()

# program(NAME LIBRARIES...): apps/NAME.cpp, or all of apps/NAME/, with all code.
function(program name)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/apps/${name}.cpp ${CMAKE_SOURCE_DIR}/apps/${name}/*.cpp)
  add_executable(${name} ${sources})
  target_precompile_headers(${name} REUSE_FROM common_headers)
  link_code(${name} ${ARGN})
endfunction()

# tests/engine/math/*.cpp become the program test_engine_math, and so on.
function(test_folders)
  precompiled_headers(test_headers HEADERS <gtest/gtest.h> ${COMMON_HEADERS} LIBRARIES GTest::gtest)
  file(GLOB folders LIST_DIRECTORIES true CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/* ${CMAKE_SOURCE_DIR}/tests/*/*)
  list(FILTER folders EXCLUDE REGEX "/tests/(fuzz|support)")
  file(GLOB support CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/support/*.cpp) # linked into every test program
  add_library(test_support OBJECT ${support})
  target_link_libraries(test_support PRIVATE GTest::gtest)
  target_precompile_headers(test_support REUSE_FROM test_headers)
  # Shared by tests of the game: all files there that are not tests themselves.
  file(GLOB game_support CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/game/*/*.cpp)
  list(FILTER game_support EXCLUDE REGEX "_test\\.cpp$")
  add_library(test_game_support OBJECT ${game_support})
  target_link_libraries(test_game_support PRIVATE GTest::gtest)
  target_precompile_headers(test_game_support REUSE_FROM test_headers)
  foreach(folder ${folders})
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    set(shared)
    if(folder MATCHES "/tests/game/")
      list(FILTER sources INCLUDE REGEX "_test\\.cpp$")
      set(shared test_game_support)
    endif()
    if(sources)
      file(RELATIVE_PATH name ${CMAKE_SOURCE_DIR}/tests ${folder})
      string(REPLACE "/" "_" name test_${name})
      add_executable(${name} ${sources})
      target_precompile_headers(${name} REUSE_FROM test_headers)
      link_code(${name} test_support ${shared} GTest::gtest GTest::gtest_main)
      add_shards(${name} ${sources})
    endif()
  endforeach()
endfunction()

# Splits the tests of a folder with many files among several parallel processes (sharding).
function(add_shards name)
  math(EXPR shards "(${ARGC} + 2) / 4")
  foreach(shard RANGE 1 ${shards})
    math(EXPR index "${shard} - 1")
    set(test ${name})
    if(shards GREATER 1)
      set(test ${name}.${shard})
    endif()
    add_test(NAME ${test} COMMAND ${name} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_tests_properties(${test} PROPERTIES TIMEOUT 900 ENVIRONMENT
      "SDL_VIDEODRIVER=offscreen;SDL_AUDIODRIVER=dummy;GTEST_BRIEF=1;GTEST_TOTAL_SHARDS=${shards};GTEST_SHARD_INDEX=${index}")
    if(name STREQUAL test_server)
      set_tests_properties(${test} PROPERTIES RUN_SERIAL ON) # it measures its clients' share of real time
    endif()
  endforeach()
endfunction()

# tests/fuzz/NAME.cpp becomes the program fuzz_NAME.
function(fuzzers)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/fuzz/*.cpp)
  foreach(source ${sources})
    cmake_path(GET source STEM name)
    add_executable(fuzz_${name} ${source})
    link_code(fuzz_${name})
    target_link_options(fuzz_${name} PRIVATE -fsanitize=fuzzer)
  endforeach()
endfunction()
