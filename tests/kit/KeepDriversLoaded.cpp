// Software drivers for OpenGL are unloaded at exit, after which the leak checker no longer knows whose memory it was
// and reports it. Kept loaded, they cause no false report, and leaks of our own are still found.
extern "C" int dlclose(void* /*library*/) { return 0; }
