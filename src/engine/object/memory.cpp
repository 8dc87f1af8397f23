#include <malloc.h>

// The game allocates and frees large blocks all the time: a save, a file, a picture. By default, the C library returns
// each one to the system and gets new memory page by page, which costs more than the work done in it.
#ifdef __GLIBC__
static const bool keepsLargeBlocks =
    mallopt(M_MMAP_THRESHOLD, 32 << 20) && mallopt(M_TRIM_THRESHOLD, 64 << 20) && mallopt(M_TOP_PAD, 1 << 20);
#endif
