# Most of a build would go into parsing the same headers again and again. Two things prevent that.

# 1. A folder's sources are compiled a few at a time, as one unit. So the private names of a folder's files must differ.
# A file's unit follows from its name, and the number of units only doubles, so a new file never brings two old ones
# together. The units are written here, since those of CMake name their files by absolute paths, and no other checkout
# could use what was compiled from them. The dev preset compiles each file alone instead, so that an edit takes seconds.
option(PELMORA_UNITS "Compile several sources as one unit" ON)
function(compile_in_units target)
  if(NOT PELMORA_UNITS)
    return()
  endif()
  get_target_property(sources ${target} SOURCES)
  set(written ${CMAKE_BINARY_DIR}/units/${target})
  foreach(source ${sources})
    get_filename_component(folder ${source} DIRECTORY)
    file(GLOB siblings ${folder}/*.cpp)
    list(LENGTH siblings count)
    set(units 1)
    while(count GREATER 6)
      math(EXPR count "(${count} + 1) / 2")
      math(EXPR units "${units} * 2")
    endwhile()
    get_filename_component(name ${source} NAME)
    string(MD5 hash ${name})
    string(SUBSTRING ${hash} 0 4 hash)
    math(EXPR unit "0x${hash} % ${units}")
    get_filename_component(folder ${folder} NAME)
    file(RELATIVE_PATH path ${written} ${source})
    string(APPEND ${folder}_${unit} "#include \"${path}\"\n")
    list(APPEND names ${folder}_${unit})
  endforeach()
  list(REMOVE_DUPLICATES names)
  foreach(name ${names})
    file(CONFIGURE OUTPUT ${written}/${name}.cpp CONTENT "${${name}}" @ONLY)
  endforeach()
  list(TRANSFORM names REPLACE ".+" "${written}/\\0.cpp")
  set_target_properties(${target} PROPERTIES SOURCES "${names}")
endfunction()

# 2. The headers that nearly every file of a target reads are precompiled. Name only those that seldom change.
function(precompile target)
  list(TRANSFORM ARGN REPLACE "^[^<].*" "\"\\0\"")
  target_precompile_headers(${target} PRIVATE <algorithm> <array> <cmath> <coroutine> <deque> <filesystem> <functional>
    <map> <memory> <numeric> <optional> <span> <string> <unordered_map> <variant> <vector> ${ARGN})
endfunction()
add_compile_options("SHELL:-Xclang -fno-pch-timestamp")  # or ccache would find no two of them alike
