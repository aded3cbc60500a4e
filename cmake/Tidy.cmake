# The target `tidy` runs the checks of .clang-tidy on every source. It takes longer than a full build, so ./check leaves it out.
find_program(RUN_CLANG_TIDY run-clang-tidy)
if(RUN_CLANG_TIDY)
    set(SKELVANE_TIDY_JOBS 0 CACHE STRING "How many files the target tidy checks at once; 0 is one for each core")
    # Warnings are GCC's business: clang's differ, and -Werror would make them failures.
    add_custom_target(tidy
        COMMAND ${RUN_CLANG_TIDY} -quiet -j ${SKELVANE_TIDY_JOBS} -p ${PROJECT_BINARY_DIR} -extra-arg=-w
        WORKING_DIRECTORY ${PROJECT_SOURCE_DIR}
        USES_TERMINAL)
    add_dependencies(tidy asset_names)
endif()
