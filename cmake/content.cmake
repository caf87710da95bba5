# The build folder's content/ holds what the source's does, links to its JSON, and beside them each picture of
# content/art drawn as PNG and each recipe of content/sounds played into a WAV.
set(CONTENT ${CMAKE_BINARY_DIR}/content)
file(GLOB CONTENT_LINKS CONFIGURE_DEPENDS LIST_DIRECTORIES true RELATIVE ${CMAKE_SOURCE_DIR}/content content/*)
list(REMOVE_ITEM CONTENT_LINKS art sounds)
file(MAKE_DIRECTORY ${CONTENT})
foreach(name ${CONTENT_LINKS})
  file(CREATE_LINK ${CMAKE_SOURCE_DIR}/content/${name} ${CONTENT}/${name} SYMBOLIC)
endforeach()

function(add_content source made command)
  get_filename_component(folder ${CONTENT}/${made} DIRECTORY)
  file(MAKE_DIRECTORY ${folder})
  add_custom_command(OUTPUT ${CONTENT}/${made} COMMAND sh -c "${command}" DEPENDS ${source} ${ARGN} VERBATIM)
  set_property(GLOBAL APPEND PROPERTY CONTENT_MADE ${CONTENT}/${made})
endfunction()

# Where everything is on the bodies of people and pets. It lies among the other data, but isn't kept in the repository.
set(BODIES ${CMAKE_SOURCE_DIR}/tools/people.py)
function(add_layout tool name)
  set(layout ${CMAKE_SOURCE_DIR}/content/data/${name}.json)
  add_custom_command(OUTPUT ${layout} DEPENDS ${tool} ${ARGN} VERBATIM
                     COMMAND sh -c "python3 '${tool}' layout >'${layout}.$$' && mv '${layout}.$$' '${layout}'")
  set_property(GLOBAL APPEND PROPERTY CONTENT_MADE ${layout})
endfunction()
file(GLOB PETS CONFIGURE_DEPENDS content/art/pets/*/*.svg)
add_layout(${BODIES} KTECharacterDataHolder)
add_layout(${CMAKE_SOURCE_DIR}/tools/pets.py KTEPetDataHolder ${PETS})

# Each picture is drawn with the colours and shapes of palette.svg, which is laid into it before its last line, </svg>.
set(PALETTE ${CMAKE_SOURCE_DIR}/content/art/palette.svg)
function(add_picture source made scale read)
  add_content(${source} ${made} "{ ${read} '${source}' | sed '$d'; cat '${PALETTE}'; echo '</svg>'; } | rsvg-convert -z ${scale} -o '${CONTENT}/${made}'"
              ${PALETTE} ${ARGN})
endfunction()
file(GLOB_RECURSE PICTURES CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/content content/art/*.svg)
list(REMOVE_ITEM PICTURES art/palette.svg)
foreach(picture ${PICTURES})
  set(source ${CMAKE_SOURCE_DIR}/content/${picture})
  set(scale 2)
  if(picture MATCHES "^art/rooms/")
    set(scale 1.5)
  endif()
  string(REPLACE ".svg" "@${scale}x.png" made ${picture})
  add_picture(${source} ${made} ${scale} cat)
  # What belongs to a body is drawn on a grown-up, and fitted to the others: outfits/dress/standing_child.
  if(picture MATCHES "^art/(outfits|characters/(head|hair))/")
    foreach(age Child Baby)
      if("${age} ${picture}" MATCHES "Baby .*/sitting")
        continue()  # they look as if they stood
      endif()
      string(TOLOWER "_${age}@" suffix)
      string(REPLACE "@" ${suffix} fitted ${made})
      add_picture(${source} ${fitted} ${scale} "python3 '${BODIES}' fit ${age}" ${BODIES})
    endforeach()
  endif()
endforeach()

file(GLOB_RECURSE SOUNDS CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/content content/sounds/*.sox)
foreach(sound ${SOUNDS})
  set(source ${CMAKE_SOURCE_DIR}/content/${sound})
  string(REPLACE ".sox" ".wav" made ${sound})
  add_content(${source} ${made} "sox -n -r 22050 -b 16 -c 1 '${CONTENT}/${made}' $(sed '/^#/d' '${source}')")
endforeach()

get_property(CONTENT_MADE GLOBAL PROPERTY CONTENT_MADE)
add_custom_target(content DEPENDS ${CONTENT_MADE})
