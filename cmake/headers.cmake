# Precompiles the headers that most files include. The result contains the paths of this checkout. Therefore ccache uses
# a digest of the headers' text instead, so that other checkouts can share what was compiled with them.
get_directory_property(house_options COMPILE_OPTIONS)
get_directory_property(house_definitions COMPILE_DEFINITIONS)
list(TRANSFORM house_definitions PREPEND -D)
separate_arguments(house_flags UNIX_COMMAND "${CMAKE_CXX_FLAGS}")
# With sanitizers, only code that is busy in every frame is optimised. Optimising the rest would take twice as long to
# compile, which is more than all tests would gain by it. The functions in headers of features are compiled once, for
# the library that the tests share.
if(GAME_SANITIZE)
  foreach(headers rules features tests feature_tests messages)
    set(${headers}_options -O0)
  endforeach()
  set(features_compile -fpch-codegen)
  set(feature_tests_compile -include-pch ${CMAKE_BINARY_DIR}/features.pch)
  set(feature_tests_needs ${CMAKE_BINARY_DIR}/features.pch)
  add_custom_command(
    OUTPUT ${CMAKE_BINARY_DIR}/features.o
    COMMAND ${CMAKE_CXX_COMPILER} ${house_flags} ${house_options} ${features_options} -std=c++20
            -c ${CMAKE_BINARY_DIR}/features.pch -o ${CMAKE_BINARY_DIR}/features.o
    DEPENDS ${CMAKE_BINARY_DIR}/features.pch
    WORKING_DIRECTORY ${CMAKE_BINARY_DIR}
    COMMENT "Functions in headers of features"
    VERBATIM)
  add_custom_target(features_functions DEPENDS ${CMAKE_BINARY_DIR}/features.o)
endif()
# Generated code gets none of our warnings, and no sanitizers, which would only make it slow.
list(APPEND messages_options -fno-sanitize=all -w)
# The bundler builds the content, so it is always optimised.
set(tools_options -O2 -fno-sanitize=all)
# The only generated header that is precompiled here.
list(APPEND feature_tests_needs ${CMAKE_BINARY_DIR}/generated/net/protocol/answers.h)
# The numbers of the statistics. All files wait for their precompiled headers, so these come after it.
set(statistics ${CMAKE_BINARY_DIR}/generated/core/enums/bi_generated.h)
file(GLOB statistics_schemas ${CMAKE_SOURCE_DIR}/src/net/protocol/*bi.proto)
add_custom_command(
  OUTPUT ${statistics}
  COMMAND ${CMAKE_COMMAND} -DOUT=${statistics} -DFROM=${CMAKE_SOURCE_DIR}/src/net/protocol
          -P ${CMAKE_SOURCE_DIR}/cmake/statistics.cmake
  DEPENDS ${statistics_schemas} ${CMAKE_SOURCE_DIR}/cmake/statistics.cmake
  COMMENT "Numbers of the statistics"
  VERBATIM)
foreach(headers house rules features tests feature_tests messages tools)
  set(compile ${CMAKE_CXX_COMPILER} ${house_flags} ${house_options} ${${headers}_options} ${house_definitions} -std=c++20
      -I${CMAKE_SOURCE_DIR}/src -I${CMAKE_SOURCE_DIR} -isystem ${CMAKE_BINARY_DIR}/generated
      -x c++-header ${CMAKE_SOURCE_DIR}/cmake/${headers}.h)
  set(compiled ${CMAKE_BINARY_DIR}/${headers}.pch)
  add_custom_command(
    OUTPUT ${compiled}
    COMMAND ${compile} -E -P -o ${headers}.txt
    COMMAND ${CMAKE_COMMAND} -E md5sum ${headers}.txt > ${compiled}.sum
    COMMAND ${compile} ${${headers}_compile} -Xclang -fno-pch-timestamp -fpch-instantiate-templates
            -MD -MQ ${compiled} -MF ${compiled}.d -o ${compiled}
    DEPENDS ${CMAKE_SOURCE_DIR}/cmake/${headers}.h ${statistics} ${${headers}_needs}
    DEPFILE ${compiled}.d
    WORKING_DIRECTORY ${CMAKE_BINARY_DIR}
    COMMENT "Precompiling ${headers}.h"
    VERBATIM)
  add_custom_target(${headers}_headers DEPENDS ${compiled})
endforeach()

# use_headers(target house | rules | features | tests | feature_tests | messages | tools)
function(use_headers target headers)
  set(compiled ${CMAKE_BINARY_DIR}/${headers}.pch)
  target_compile_options(${target} PRIVATE ${${headers}_options} -include-pch ${compiled})
  get_target_property(sources ${target} SOURCES)
  set_property(SOURCE ${sources} APPEND PROPERTY OBJECT_DEPENDS ${compiled})
  add_dependencies(${target} ${headers}_headers)
endfunction()
