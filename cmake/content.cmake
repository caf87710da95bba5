# The build folder's content/ is what the town reads: the pictures of the source's content/art drawn, its sounds played,
# and copies of all else, so that nobody's edit reaches a town that runs.
set(CONTENT ${CMAKE_BINARY_DIR}/content)

# Where everything is on the bodies of people and pets. It lies among the other data, but isn't kept in the repository.
set(PEOPLE ${CMAKE_SOURCE_DIR}/tools/people.py)
function(add_layout tool name)
  set(layout ${CMAKE_SOURCE_DIR}/content/data/${name}.json)
  add_custom_command(OUTPUT ${layout} DEPENDS ${tool} ${ARGN} VERBATIM
                     COMMAND sh -c "python3 \"$0\" layout >\"$1.$$\" && mv \"$1.$$\" \"$1\"" ${tool} ${layout})
  set_property(GLOBAL APPEND PROPERTY LAYOUTS ${layout})
endfunction()
file(GLOB PETS CONFIGURE_DEPENDS content/art/pets/*/*.svg)
add_layout(${PEOPLE} KTECharacterDataHolder)
add_layout(${CMAKE_SOURCE_DIR}/tools/pets.py KTEPetDataHolder ${PETS})
get_property(LAYOUTS GLOBAL PROPERTY LAYOUTS)

# Both find out by themselves what is new, so they always run.
add_executable(make_content tools/make_content.cpp tools/pictures.cpp tools/draw_picture.cpp
               src/engine/draw/picture_rows.cpp)
add_executable(play_tune tools/play_tune.cpp)
foreach(tool make_content play_tune)
  target_compile_options(${tool} PRIVATE -O2 -fno-sanitize=all)
  target_link_options(${tool} PRIVATE -fno-sanitize=all)
endforeach()
add_dependencies(make_content play_tune)
pkg_check_modules(ART REQUIRED IMPORTED_TARGET librsvg-2.0 libpng libzstd)
target_include_directories(make_content PRIVATE src)
target_link_libraries(make_content PRIVATE Threads::Threads PkgConfig::ART)
add_custom_target(content DEPENDS ${LAYOUTS} VERBATIM
                  COMMAND python3 ${PEOPLE} fit ${CMAKE_SOURCE_DIR}/content/art ${CMAKE_BINARY_DIR}/fitted
                  COMMAND make_content ${CMAKE_SOURCE_DIR}/content ${CONTENT} ${CMAKE_BINARY_DIR}/fitted)
