# Compiler options. One type of build serves for playing and testing: it compiles fast, runs fast, and has line numbers.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_LINK_DEPENDS_NO_SHARED ON) # programs are not linked again when a library changes
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Fast)
endif()
set(CMAKE_CXX_FLAGS_FAST "-O1 -g1") # -O2 compiles slowly and pays only in a few folders: see folders.cmake

include_directories(${CMAKE_SOURCE_DIR})
add_compile_options(-pthread -fno-math-errno -fPIC -fno-semantic-interposition)
add_link_options(-pthread LINKER:-Bsymbolic-functions) # direct calls inside of a library, without its PLT
if(FUZZ)
  add_compile_options(-w -fsanitize=fuzzer-no-link) # the normal build shows the warnings
else()
  add_compile_options(-Wall -Wextra -Wno-missing-field-initializers)
  if(CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
    add_compile_options(-Werror) # newer compilers have further warnings, which must not stop the build
  endif()
endif()
if(SANITIZE OR FUZZ)
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
  add_compile_options(-Wno-maybe-uninitialized) # has false positives with sanitizers; the normal build checks it
  add_compile_definitions(_GLIBCXX_ASSERTIONS)
  add_link_options(-fsanitize=address,undefined)
endif()

find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

# Paths in messages and debug information are relative to the repository, so that all clones share the compiler cache.
add_compile_options(-ffile-prefix-map=../= -ffile-prefix-map=${CMAKE_SOURCE_DIR}/= -ffile-prefix-map=${CMAKE_BINARY_DIR}=.)
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
      CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
endif()

# precompiled_headers(NAME HEADERS... [LIBRARIES...]): headers compiled once and used by every target that reuses NAME.
function(precompiled_headers name)
  cmake_parse_arguments(arg "" "" "HEADERS;LIBRARIES" ${ARGN})
  set(empty ${CMAKE_BINARY_DIR}/${name}.cpp)
  file(CONFIGURE OUTPUT ${empty} CONTENT "")
  add_library(${name} OBJECT ${empty})
  target_link_libraries(${name} PRIVATE ${arg_LIBRARIES})
  target_precompile_headers(${name} PRIVATE ${arg_HEADERS})

  # Precompiled headers differ each time they are compiled. So ccache uses this checksum of the headers' text instead,
  # which is the same in all clones. It checks the command line itself.
  list(TRANSFORM arg_HEADERS REPLACE "(.+)" "#include \\1\n" OUTPUT_VARIABLE includes)
  string(CONCAT includes ${includes})
  file(WRITE ${CMAKE_BINARY_DIR}/${name}.h "${includes}")
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} -std=c++20 -E -P ${CMAKE_BINARY_DIR}/${name}.h
                  OUTPUT_VARIABLE text COMMAND_ERROR_IS_FATAL ANY)
  string(SHA256 sum "${text}")
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/CMakeFiles/${name}.dir/cmake_pch.hxx.gch.sum CONTENT "${sum}\n")
endfunction()
