# The few shapes of target that the tree is made of.

# One precompiled header serves every target of a kind: pch_core, pch_widgets or pch_test.
function(vexa_precompiled_header name)
  cmake_parse_arguments(PARSE_ARGV 1 ARG "" "" "HEADERS;USES")
  file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/${name}.cpp CONTENT "")
  add_library(${name} OBJECT ${PROJECT_BINARY_DIR}/${name}.cpp)
  target_link_libraries(${name} PUBLIC ${ARG_USES})
  target_precompile_headers(${name} PRIVATE ${ARG_HEADERS})
endfunction()

set(core_headers
    <algorithm> <array> <chrono> <functional> <map> <memory> <mutex> <optional> <set> <span>
    <string> <thread> <unordered_map> <vector> <fmt/printf.h> <QObject> <QString> <QStringList>)
set(widget_headers ${core_headers}
    <QApplication> <QBoxLayout> <QDialog> <QImage> <QKeyEvent> <QLabel> <QMenu> <QPainter>
    <QPointer> <QTimer> <QWidget>)
vexa_precompiled_header(pch_core HEADERS ${core_headers} USES Qt6::Core fmt::fmt)
vexa_precompiled_header(pch_widgets HEADERS ${widget_headers} USES Qt6::Widgets fmt::fmt)
if(VEXA_TESTS)
  vexa_precompiled_header(pch_test USES Qt6::Widgets Qt6::Test fmt::fmt GTest::gmock
                          HEADERS ${widget_headers} <gmock/gmock.h> <gtest/gtest.h> <QTest>
                                  <support/printers.h>)
  target_include_directories(pch_test PRIVATE tests)
endif()

# The sources below `folder`, but for a program's main.cpp.
function(vexa_sources result folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.h)
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
  set(${result} ${sources} PARENT_SCOPE)
endfunction()

# A table that says `using enum` at file scope would spill its names over the rest of its batch.
function(vexa_compile_tables_alone)
  foreach(source IN LISTS ARGN)
    file(STRINGS ${source} found REGEX "^using enum" LIMIT_COUNT 1)
    if(found)
      set_source_files_properties(${source} PROPERTIES SKIP_UNITY_BUILD_INCLUSION ON)
    endif()
  endforeach()
endfunction()

# A static library of one folder.
function(vexa_library name)
  cmake_parse_arguments(PARSE_ARGV 1 ARG "" "FOLDER;PCH;EXCEPT" "USES")
  vexa_sources(sources ${ARG_FOLDER})
  if(ARG_EXCEPT)
    list(FILTER sources EXCLUDE REGEX ${ARG_EXCEPT})
  endif()
  if(CMAKE_UNITY_BUILD)
    vexa_compile_tables_alone(${sources})
  endif()
  add_library(${name} STATIC ${sources})
  target_link_libraries(${name} PUBLIC ${ARG_USES})
  target_precompile_headers(${name} REUSE_FROM ${ARG_PCH})
endfunction()

# A module of src/. Its target is its folder's name, with "_" for "/".
function(vexa_module folder)
  cmake_parse_arguments(PARSE_ARGV 1 ARG "WIDGETS" "" "USES")
  string(REPLACE "/" "_" name ${folder})
  if(ARG_WIDGETS)
    vexa_library(${name} FOLDER ${folder} PCH pch_widgets USES ${ARG_USES})
    set_target_properties(${name} PROPERTIES AUTOMOC ON)
    # CMake 3.25 does not look for Q_OBJECT again when the glob has merely found new headers.
    file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${name}_autogen/timestamp)
  else()
    vexa_library(${name} FOLDER ${folder} PCH pch_core USES ${ARG_USES})
  endif()
endfunction()
