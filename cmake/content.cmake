# The build folder's content/ holds what the source's does: links to its JSON, and beside them the pictures of
# content/art drawn and the recipes of content/sounds played.
set(CONTENT ${CMAKE_BINARY_DIR}/content)
file(GLOB CONTENT_LINKS CONFIGURE_DEPENDS LIST_DIRECTORIES true RELATIVE ${CMAKE_SOURCE_DIR}/content content/*)
list(REMOVE_ITEM CONTENT_LINKS art sounds)
file(MAKE_DIRECTORY ${CONTENT})
foreach(name ${CONTENT_LINKS})
  file(CREATE_LINK ${CMAKE_SOURCE_DIR}/content/${name} ${CONTENT}/${name} SYMBOLIC)
endforeach()

# Where everything is on the bodies of people and pets. It lies among the other data, but isn't kept in the repository.
set(PEOPLE ${CMAKE_SOURCE_DIR}/tools/people.py)
function(add_layout tool name)
  set(layout ${CMAKE_SOURCE_DIR}/content/data/${name}.json)
  add_custom_command(OUTPUT ${layout} DEPENDS ${tool} ${ARGN} VERBATIM
                     COMMAND sh -c "python3 '${tool}' layout >'${layout}.$$' && mv '${layout}.$$' '${layout}'")
  set_property(GLOBAL APPEND PROPERTY LAYOUTS ${layout})
endfunction()
file(GLOB PETS CONFIGURE_DEPENDS content/art/pets/*/*.svg)
add_layout(${PEOPLE} KTECharacterDataHolder)
add_layout(${CMAKE_SOURCE_DIR}/tools/pets.py KTEPetDataHolder ${PETS})
get_property(LAYOUTS GLOBAL PROPERTY LAYOUTS)

# Both find out by themselves what is new, so they always run.
add_executable(make_content tools/make_content.cpp tools/pictures.cpp)
add_executable(play_tune tools/play_tune.cpp)
foreach(tool make_content play_tune)
  target_compile_options(${tool} PRIVATE -O2 -fno-sanitize=all)
  target_link_options(${tool} PRIVATE -fno-sanitize=all)
endforeach()
add_dependencies(make_content play_tune)
target_link_libraries(make_content PRIVATE Threads::Threads)
add_custom_target(content DEPENDS ${LAYOUTS} VERBATIM
                  COMMAND python3 ${PEOPLE} fit ${CMAKE_SOURCE_DIR}/content/art ${CMAKE_BINARY_DIR}/fitted
                  COMMAND make_content ${CMAKE_SOURCE_DIR}/content ${CONTENT} ${CMAKE_BINARY_DIR}/fitted)
