# Writes the facts of a build into FILE: cmake -D FILE=… -P VersionFile.cmake, run in the source tree.
execute_process(COMMAND git rev-parse --abbrev-ref HEAD OUTPUT_VARIABLE branch OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
execute_process(COMMAND git rev-parse --short HEAD OUTPUT_VARIABLE commit OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
cmake_host_system_information(RESULT host QUERY HOSTNAME)
file(WRITE ${FILE} "Branch = ${branch}\nCommit = ${commit}\nHost = ${host}\n")
