#include "runtime/shell/process_main.h"

int main(int argc, char** argv) { return skl::Engine_Main(argc, argv); }
