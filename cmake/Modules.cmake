# How modules, tests and benches become targets.

# A set of precompiled headers, compiled once for all targets that name it in use_precompiled_headers.
function(add_precompiled_headers name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "HEADERS;LIBRARIES")
  file(CONFIGURE OUTPUT ${name}_headers.cpp CONTENT "")
  add_library(${name}_headers OBJECT EXCLUDE_FROM_ALL ${CMAKE_CURRENT_BINARY_DIR}/${name}_headers.cpp)
  list(TRANSFORM arg_HEADERS REPLACE ".+" "<\\0>")
  target_precompile_headers(${name}_headers PRIVATE ${arg_HEADERS})
  target_link_libraries(${name}_headers PRIVATE ${arg_LIBRARIES})
endfunction()

function(use_precompiled_headers target name)
  target_precompile_headers(${target} REUSE_FROM ${name}_headers)
  # CMake would compile a program's files with other flags than a library's, and the headers would not fit them.
  target_compile_options(${target} PRIVATE -fPIC)
endfunction()

set(CORE_HEADERS
    algorithm any array chrono cmath condition_variable cstdint deque filesystem functional map memory mutex numeric
    optional ranges set span string string_view thread unordered_map variant vector
    QColor QImage QObject QPointer QString QTimer)
set(UI_HEADERS
    ${CORE_HEADERS} QAction QApplication QBoxLayout QCheckBox QComboBox QDialog QHeaderView QKeyEvent QLabel QLineEdit
    QListWidget QMainWindow QMenu QPainter QPlainTextEdit QPushButton QToolBar QTreeWidget)
add_precompiled_headers(core HEADERS ${CORE_HEADERS} LIBRARIES Qt6::Gui)
add_precompiled_headers(ui HEADERS ${UI_HEADERS} LIBRARIES Qt6::Widgets)

# For code that computes so much that tests would be slow without optimisation. It has no precompiled headers.
function(always_optimize target)
  target_compile_options(${target} PRIVATE $<$<CONFIG:Debug>:-O1>)
endfunction()

# Runs moc for a target only if one of its files has a Q_OBJECT. The files are read when CMake configures.
function(moc_where_needed target)
  foreach(file IN LISTS ARGN)
    file(STRINGS ${file} found REGEX "^ *Q_OBJECT" LIMIT_COUNT 1)
    if(found)
      set_target_properties(${target} PROPERTIES AUTOMOC ON)
      # CMake looks for new signals only when a file that it knows has changed: this one changes with the list of files.
      file(CONFIGURE OUTPUT ${target}-files.h CONTENT "// ${ARGN}\n")
      target_sources(${target} PRIVATE ${CMAKE_CURRENT_BINARY_DIR}/${target}-files.h)
      return()
    endif()
  endforeach()
endfunction()

# A library of all files in a folder, which may be empty or missing. `headers` names its precompiled headers, or is
# "optimized". The libraries that it uses follow.
function(add_folder_library target folder headers)
  file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.h)
  if(sources)
    set(scope PUBLIC)
    add_library(${target} STATIC ${sources})
    set_target_properties(${target} PROPERTIES LINKER_LANGUAGE CXX)
    moc_where_needed(${target} ${sources})
    if(headers STREQUAL "optimized")
      always_optimize(${target})
    else()
      use_precompiled_headers(${target} ${headers})
    endif()
  else()
    set(scope INTERFACE)
    add_library(${target} INTERFACE)
  endif()
  target_include_directories(${target} ${scope} ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(${target} ${scope} ${ARGN})
endfunction()

# add_module(NAME [USES module...] [LIBRARIES library...] [OPTIMIZED] [CUSTOM])
#
# The files of src/NAME become the library NAME, the module's core; those of src/NAME/ui become NAME_ui. A module may use
# the modules that it names, which must have been added before it, and all that those use. LIBRARIES are the core's
# libraries from outside the project. A CMakeLists.txt in the module's folder adds its programs, or, with CUSTOM, makes
# its libraries itself.
function(add_module name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "OPTIMIZED;CUSTOM" "" "USES;LIBRARIES")
  get_property(known GLOBAL PROPERTY MODULES)
  set(cores "")
  set(windows "")
  foreach(used IN LISTS arg_USES)
    if(NOT used IN_LIST known)
      message(FATAL_ERROR "The module ${name} uses ${used}, which must be added before it.")
    endif()
    if(TARGET ${used})
      list(APPEND cores ${used})
    endif()
    if(TARGET ${used}_ui)
      list(APPEND windows ${used}_ui)
    endif()
  endforeach()
  set_property(GLOBAL APPEND PROPERTY MODULES ${name})

  set(folder ${CMAKE_CURRENT_SOURCE_DIR}/${name})
  if(NOT arg_CUSTOM)
    set(headers core)
    if(arg_OPTIMIZED)
      set(headers optimized)
    endif()
    add_folder_library(${name} ${folder} ${headers} ${cores} ${arg_LIBRARIES})
    add_folder_library(${name}_ui ${folder}/ui ui ${name} ${windows} Qt6::Widgets Qt6::Svg Qt6::PrintSupport)
  endif()
  file(GLOB own CONFIGURE_DEPENDS ${folder}/CMakeLists.txt)
  if(own)
    add_subdirectory(${name})
  endif()
endfunction()

# Installs a program and its shared libraries. It looks for them beside itself, in the build folder too.
function(install_program program)
  set_target_properties(${program} PROPERTIES INSTALL_RPATH $ORIGIN BUILD_WITH_INSTALL_RPATH ON)
  install(TARGETS ${program} ${ARGN} DESTINATION ${INSTALLED_PROGRAMS})
endfunction()

# Copies the folder "help" of a resource library beside the programs, built and installed, under the name given.
function(install_help library name)
  file(GLOB pages CONFIGURE_DEPENDS help/*)
  set(folder "${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${name}")
  set(stamp ${CMAKE_CURRENT_BINARY_DIR}/help.stamp)
  add_custom_command(
    OUTPUT ${stamp}
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${folder}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${CMAKE_CURRENT_SOURCE_DIR}/help ${folder}
    COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
    DEPENDS ${pages}
    VERBATIM)
  add_custom_target(${library}_help DEPENDS ${stamp})
  add_dependencies(${library} ${library}_help)
  install(DIRECTORY ${folder} DESTINATION ${INSTALLED_PROGRAMS})
endfunction()
