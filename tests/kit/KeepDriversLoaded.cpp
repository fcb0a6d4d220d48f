// Keeps every library loaded until the program ends. Software drivers for OpenGL would be unloaded at exit, and the
// leak checker would then report their memory as leaks; leaks of our own are still found.
extern "C" int dlclose(void* /*library*/) { return 0; }
