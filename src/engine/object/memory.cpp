#include <malloc.h>

// Large blocks come and go all the time: a save, a file, a picture. The C library would hand each back to the system
// and fetch it anew page by page, which costs more than the work done in it.
#ifdef __GLIBC__
static const bool keeps_large_blocks =
    mallopt(M_MMAP_THRESHOLD, 32 << 20) && mallopt(M_TRIM_THRESHOLD, 64 << 20) && mallopt(M_TOP_PAD, 1 << 20);
#endif
