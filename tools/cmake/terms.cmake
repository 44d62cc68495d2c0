# Writes a function for each text of the interface, so that the compiler knows their names:
#     cmake -DTABLE=content/tables/term_definition.json -DHEADER=terms.inc -P terms.cmake
# The key "Common.Past.DaysFormat" becomes Common::Past_DaysFormat().
file(READ ${TABLE} table)
string(REGEX MATCHALL "\"key\": \"[^\"]+" keys "${table}")
foreach(key ${keys})
  string(REGEX REPLACE ".*\"" "" key ${key})
  string(REGEX MATCH "^([^.]+)[.](.+)$" key ${key})
  set(group ${CMAKE_MATCH_1})
  string(REPLACE "." "_" name ${CMAKE_MATCH_2})
  list(APPEND groups ${group})
  string(APPEND ${group}_terms "    static const std::string& ${name}() noexcept { return Get(\"${key}\"); }\n")
endforeach()
list(REMOVE_DUPLICATES groups)
set(text "")
foreach(group ${groups})
  string(APPEND text "struct ${group} {\n${${group}_terms}};\n")
endforeach()
file(CONFIGURE OUTPUT ${HEADER} CONTENT "${text}" @ONLY)  # leaves the file alone when nothing has changed
