# The build folder's content/ holds what the source's does: links to its JSON, and beside them the pictures of
# content/art drawn and the recipes of content/sounds played.
set(CONTENT ${CMAKE_BINARY_DIR}/content)
file(GLOB CONTENT_LINKS CONFIGURE_DEPENDS LIST_DIRECTORIES true RELATIVE ${CMAKE_SOURCE_DIR}/content content/*)
list(REMOVE_ITEM CONTENT_LINKS art sounds)
file(MAKE_DIRECTORY ${CONTENT})
foreach(name ${CONTENT_LINKS})
  file(CREATE_LINK ${CMAKE_SOURCE_DIR}/content/${name} ${CONTENT}/${name} SYMBOLIC)
endforeach()

# Where everything is on people's bodies. It lies among the other data, but isn't kept in the repository.
set(PEOPLE ${CMAKE_SOURCE_DIR}/tools/people.py)
set(LAYOUT ${CMAKE_SOURCE_DIR}/content/data/KTECharacterDataHolder.json)
add_custom_command(OUTPUT ${LAYOUT} DEPENDS ${PEOPLE} VERBATIM
                   COMMAND sh -c "python3 '${PEOPLE}' layout >'${LAYOUT}.$$' && mv '${LAYOUT}.$$' '${LAYOUT}'")

# Both find out by themselves what is new, so they always run.
add_executable(make_content tools/make_content.cpp tools/pictures.cpp)
target_compile_options(make_content PRIVATE -O2 -fno-sanitize=all)
target_link_options(make_content PRIVATE -fno-sanitize=all)
target_link_libraries(make_content PRIVATE Threads::Threads)
add_custom_target(content DEPENDS ${LAYOUT} VERBATIM
                  COMMAND python3 ${PEOPLE} fit ${CMAKE_SOURCE_DIR}/content/art ${CMAKE_BINARY_DIR}/fitted
                  COMMAND make_content ${CMAKE_SOURCE_DIR}/content ${CONTENT} ${CMAKE_BINARY_DIR}/fitted)
