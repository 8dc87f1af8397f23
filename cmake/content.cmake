# Builds everything that players see and hear from content/ into bundles. Only what has changed is built again. The
# date of a folder shows that a file was moved into it that is older than the last build.
file(GLOB_RECURSE content_files LIST_DIRECTORIES true CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/*)
add_custom_command(
  OUTPUT ${CMAKE_BINARY_DIR}/content/versionfile/Version
  COMMAND bundler ${CMAKE_SOURCE_DIR}/content ${CMAKE_BINARY_DIR}/content
  DEPENDS bundler ${content_files}
  COMMENT "Building the content")
add_custom_target(content ALL DEPENDS ${CMAKE_BINARY_DIR}/content/versionfile/Version)
