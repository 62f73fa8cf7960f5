# Lays beside the viewer on album CDs what another computer may lack: libraries, Qt's plugins, the
# fonts that albums name, and the licence texts of all. Needs MODULE (the viewer, whose launcher
# needs nothing more), LOADED (libraries that it loads by name), TARGET (their folder), QT_PLUGINS
# and DISC_FONTS (the program that finds the fonts).
cmake_minimum_required(VERSION 3.25)
set(plugins platforms/libqxcb platforminputcontexts/libcomposeplatforminputcontextplugin
    platforminputcontexts/libibusplatforminputcontextplugin
    imageformats/libqgif imageformats/libqjpeg imageformats/libqtiff imageformats/libqwebp
    imageformats/libqico imageformats/libqtga imageformats/libqsvg
    tls/libqopensslbackend printsupport/libcupsprintersupport)
list(TRANSFORM plugins APPEND .so)
list(TRANSFORM plugins PREPEND "${QT_PLUGINS}/" OUTPUT_VARIABLE files)
file(GET_RUNTIME_DEPENDENCIES MODULES ${MODULE} ${files} ${LOADED}
    RESOLVED_DEPENDENCIES_VAR libraries
    PRE_EXCLUDE_REGEXES # the other computer's own
        "^ld-linux" "^lib(c|m|dl|rt|pthread|resolv|stdc\\+\\+|gcc_s)\\.so"
        "^libX(11|11-xcb|au|dmcp|ext)\\.so" "^libxcb\\.so"
        "^lib(fontconfig|freetype|expat|png16|z|brotli[a-z]*|bz2)\\.so" "^libcups\\.so")
list(APPEND libraries ${LOADED})

file(REMOVE_RECURSE ${TARGET}/lib ${TARGET}/plugins ${TARGET}/fonts ${TARGET}/licences)
file(MAKE_DIRECTORY ${TARGET}/lib ${TARGET}/fonts ${TARGET}/licences)
foreach(library IN LISTS libraries) # real files: discs may lose links
    cmake_path(GET library FILENAME name)
    file(COPY_FILE ${library} ${TARGET}/lib/${name})
endforeach()
file(RPATH_REMOVE FILE ${TARGET}/lib/libpulse.so.0) # it would hide our libraries from it
foreach(plugin file IN ZIP_LISTS plugins files)
    cmake_path(GET plugin PARENT_PATH folder)
    file(COPY ${file} DESTINATION ${TARGET}/plugins/${folder})
endforeach()

execute_process(COMMAND ${DISC_FONTS} -platform offscreen ${TARGET}/fonts
    OUTPUT_VARIABLE fonts COMMAND_ERROR_IS_FATAL ANY)
string(REGEX MATCHALL "[^\n]+" fonts "${fonts}")

# Debian keeps a licence text for each package.
find_program(DPKG_QUERY dpkg-query)
if(DPKG_QUERY)
    foreach(library IN LISTS libraries files fonts)
        file(REAL_PATH ${library} path)
        string(REGEX REPLACE "^/usr/lib/" "/lib/" other ${path}) # either is listed
        list(APPEND paths ${path} ${other})
    endforeach()
    execute_process(COMMAND ${DPKG_QUERY} --search ${paths} OUTPUT_VARIABLE owners ERROR_QUIET)
    string(REGEX MATCHALL "[^\n]+" owners "${owners}")
    list(TRANSFORM owners REPLACE ":.*" "")
    list(REMOVE_DUPLICATES owners)
    foreach(package IN LISTS owners)
        if(EXISTS /usr/share/doc/${package}/copyright)
            file(REAL_PATH /usr/share/doc/${package}/copyright text)
            file(COPY_FILE ${text} ${TARGET}/licences/${package}.txt)
        endif()
    endforeach()
endif()
