// Declared and called, but not written yet: an empty body each. The bodies are weak, so a written one counts as soon
// as it is there.



#define UNBUILT __attribute__((weak))


