# Functions that make targets of folders with sources, tests or benchmarks.

add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers -fwrapv -pthread -g1
                    -ffile-prefix-map=${CMAKE_SOURCE_DIR}/=)
add_link_options(-fuse-ld=mold LINKER:--thread-count=2)  # more threads mostly wait for each other
if(GAME_SANITIZE)
  # The path is relative to the build folder. With an absolute one, other checkouts couldn't reuse what was compiled
  # here.
  file(RELATIVE_PATH ignore ${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR}/cmake/sanitizer-ignore.txt)
  add_compile_options(-fPIC -fsanitize=address,undefined -fno-sanitize=vptr -fno-sanitize-recover=undefined
                      -fsanitize-ignorelist=${ignore})
  add_link_options(-fsanitize=address,undefined)
endif()
if(GAME_DEVTOOLS)
  add_compile_definitions(GAME_DEVTOOLS=1)
endif()
include_directories(SYSTEM ${CMAKE_BINARY_DIR}/generated)  # core/enums/bi_generated.h
find_package(PkgConfig REQUIRED)
# Debian's sanitizers look only for a symbolizer of their own version. Without one, they print bare addresses.
find_program(SYMBOLIZER NAMES llvm-symbolizer-19 llvm-symbolizer addr2line)

include(cmake/headers.cmake)

# game_folder([LIBS lib...] [PKG pkg-config-name...])
# Makes an object library of the folder's sources. In a static library, the linker would drop the static objects with
# which features register themselves.
function(game_folder)
  cmake_parse_arguments(A "" "" "LIBS;PKG" ${ARGN})
  file(RELATIVE_PATH name ${CMAKE_SOURCE_DIR}/src ${CMAKE_CURRENT_SOURCE_DIR})
  string(REPLACE "/" "_" target ${name})
  file(GLOB sources CONFIGURE_DEPENDS *.cpp)
  # Subfolders without a CMakeLists.txt belong to this target.
  file(GLOB_RECURSE deeper CONFIGURE_DEPENDS LIST_DIRECTORIES false */*.cpp)
  foreach(source IN LISTS deeper)
    get_filename_component(at ${source} DIRECTORY)
    set(own FALSE)
    while(NOT at STREQUAL CMAKE_CURRENT_SOURCE_DIR)
      if(EXISTS ${at}/CMakeLists.txt)
        set(own TRUE)
      endif()
      get_filename_component(at ${at} DIRECTORY)
    endwhile()
    if(NOT own)
      list(APPEND sources ${source})
    endif()
  endforeach()
  if(NOT GAME_DEVTOOLS)  # no cheats for players
    list(FILTER sources EXCLUDE REGEX "/debug_options\\.cpp$")
  endif()
  add_library(${target} OBJECT ${sources})
  target_include_directories(${target} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  if(NOT GAME_SANITIZE OR target MATCHES "^engine")
    use_headers(${target} house)
  elseif(target MATCHES "^(core|ui|storage|config|net|assets|items)")
    use_headers(${target} rules)  # these folders can't include the features' headers
  else()
    use_headers(${target} features)
  endif()
  target_link_libraries(${target} PUBLIC ${A_LIBS})
  foreach(package IN LISTS A_PKG)
    pkg_check_modules(${package} REQUIRED IMPORTED_TARGET ${package})
    target_link_libraries(${target} PUBLIC PkgConfig::${package})
  endforeach()
  set_property(GLOBAL APPEND PROPERTY GAME_FOLDERS ${target})
endfunction()

# game_messages(): makes an object library of the folder's protobuf schemas. Their paths, and those of the generated
# headers, start from src/: #include "net/protocol/account.pb.h". Include these in .cpp files only, because each takes
# two seconds to compile.
function(game_messages)
  file(RELATIVE_PATH name ${CMAKE_SOURCE_DIR}/src ${CMAKE_CURRENT_SOURCE_DIR})
  string(REPLACE "/" "_" target ${name})
  set(out ${CMAKE_BINARY_DIR}/generated)
  file(MAKE_DIRECTORY ${out})
  find_program(PROTOC protoc REQUIRED)
  file(GLOB schemas CONFIGURE_DEPENDS *.proto)
  foreach(schema IN LISTS schemas)
    get_filename_component(stem ${schema} NAME_WE)
    set(made ${out}/${name}/${stem}.pb)
    # Any schema may import any other one in its folder.
    add_custom_command(
      OUTPUT ${made}.cc ${made}.h
      COMMAND ${PROTOC} -I${CMAKE_SOURCE_DIR}/src --cpp_out=${out} ${schema}
      DEPENDS ${schemas}
      COMMENT "Messages of ${stem}")
    list(APPEND sources ${made}.cc)
  endforeach()
  # Tells which message answers which request. It compiles quickly, unlike the messages themselves.
  set(answers ${out}/${name}/answers.h)
  add_custom_command(
    OUTPUT ${answers}
    COMMAND ${CMAKE_COMMAND} -DOUT=${answers} -DFROM=${CMAKE_CURRENT_SOURCE_DIR} -P ${CMAKE_SOURCE_DIR}/cmake/answers.cmake
    DEPENDS ${schemas} ${CMAKE_SOURCE_DIR}/cmake/answers.cmake
    COMMENT "Answers to requests")
  list(APPEND sources ${answers})
  add_library(${target} OBJECT ${sources})
  use_headers(${target} messages)
  pkg_check_modules(protobuf REQUIRED IMPORTED_TARGET protobuf)
  target_link_libraries(${target} PUBLIC PkgConfig::protobuf)
  target_include_directories(${target} SYSTEM PUBLIC ${out})
  set_property(GLOBAL APPEND PROPERTY GAME_FOLDERS ${target})
endfunction()

# game_levels(target): adds the reader of screw levels, which is generated from their schema. Its header compiles
# slowly, so include it in a single .cpp file.
function(game_levels target)
  set(schema ${CMAKE_SOURCE_DIR}/src/modes/screw/rules/level_data.fbs)
  set(out ${CMAKE_CURRENT_BINARY_DIR}/generated)
  find_program(FLATC flatc REQUIRED)
  add_custom_command(
    OUTPUT ${out}/level_data_generated.h
    COMMAND ${FLATC} --cpp --scoped-enums --no-warnings -o ${out} ${schema} > ${out}.log
    DEPENDS ${schema}
    COMMENT "Reader of screw levels")
  target_sources(${target} PRIVATE ${out}/level_data_generated.h)
  target_include_directories(${target} SYSTEM PRIVATE ${out})
endfunction()

# link_folders(target ALL | ENGINE | folder...): links the objects of the folders and the libraries that they need.
# Nearly all tests need all folders. They share one library, because linking each of them with all objects took longer
# than compiling it.
function(link_folders target)
  get_property(all GLOBAL PROPERTY GAME_FOLDERS)
  set(wanted ${ARGN})
  if("ALL" IN_LIST wanted AND GAME_SANITIZE)
    if(NOT TARGET all_folders)
      add_library(all_folders SHARED ${CMAKE_BINARY_DIR}/features.o)
      target_link_libraries(all_folders PUBLIC ${all})
      set_target_properties(all_folders PROPERTIES LINKER_LANGUAGE CXX LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR})
    endif()
    set(wanted all_folders)
  elseif("ALL" IN_LIST wanted)
    set(wanted ${all})
  elseif("ENGINE" IN_LIST wanted)
    list(REMOVE_ITEM wanted ENGINE)
    foreach(folder IN LISTS all)
      if(folder MATCHES "^engine_")
        list(APPEND wanted ${folder})
      endif()
    endforeach()
  endif()
  target_link_libraries(${target} PRIVATE ${wanted})
  target_include_directories(${target} PRIVATE ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR})
endfunction()

# game_tests(folder... [LIBS lib...] [WITH folder of tests...]): makes a test program of this folder's *_test.cpp files,
# and a benchmark program of its *_bench.cpp files. The folders are those for link_folders. All other .cpp files are
# helpers, which the tests of other folders can also use: WITH play.
function(game_tests)
  cmake_parse_arguments(A "" "" "LIBS;WITH" ${ARGN})
  file(RELATIVE_PATH name ${CMAKE_SOURCE_DIR}/tests ${CMAKE_CURRENT_SOURCE_DIR})
  string(REPLACE "/" "_" name ${name})
  file(GLOB tests CONFIGURE_DEPENDS *_test.cpp)
  file(GLOB benches CONFIGURE_DEPENDS *_bench.cpp)
  file(GLOB helpers CONFIGURE_DEPENDS *.cpp)
  set(headers tests)
  if("ALL" IN_LIST A_UNPARSED_ARGUMENTS)
    set(headers feature_tests)
  endif()
  if(tests OR benches)
    list(REMOVE_ITEM helpers ${tests} ${benches})
  endif()
  if(helpers)
    add_library(${name}_helpers OBJECT ${helpers})
    link_folders(${name}_helpers ${A_UNPARSED_ARGUMENTS})
    use_headers(${name}_helpers ${headers})
    list(APPEND A_WITH ${name})
  endif()
  list(TRANSFORM A_WITH APPEND _helpers)
  if(tests)
    add_executable(test_${name} ${tests})
    link_folders(test_${name} ${A_UNPARSED_ARGUMENTS})
    use_headers(test_${name} ${headers})
    target_link_libraries(test_${name} PRIVATE gtest gmock gtest_main ${A_LIBS} ${A_WITH})
    if("ALL" IN_LIST A_UNPARSED_ARGUMENTS)
      add_dependencies(test_${name} content)
    endif()
    add_test(NAME ${name} COMMAND test_${name} --gtest_brief=1 WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    # The timeout is only for programs that hang. The longest one takes four minutes, and ten times that on a busy
    # machine. Temporary files go to the folder of the program, so that they don't collide with those of other people's
    # tests.
    set_tests_properties(${name} PROPERTIES TIMEOUT 2700 ENVIRONMENT
      "GAME_CONTENT=${CMAKE_BINARY_DIR}/content;TMPDIR=${CMAKE_CURRENT_BINARY_DIR};SDL_VIDEODRIVER=offscreen;ALSOFT_DRIVERS=null;ASAN_OPTIONS=detect_leaks=0")
    if(SYMBOLIZER)
      set_property(TEST ${name} APPEND PROPERTY ENVIRONMENT "ASAN_SYMBOLIZER_PATH=${SYMBOLIZER}")
    endif()
  endif()
  if(benches)
    if(NOT TARGET bench_main)
      add_library(bench_main OBJECT ${CMAKE_SOURCE_DIR}/tests/bench_main.cpp)
      target_include_directories(bench_main PRIVATE ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR})
    endif()
    add_executable(bench_${name} ${benches})
    link_folders(bench_${name} ${A_UNPARSED_ARGUMENTS})
    use_headers(bench_${name} ${headers})
    target_link_libraries(bench_${name} PRIVATE bench_main gtest ${A_LIBS} ${A_WITH})
  endif()
endfunction()
