/**
 * One heap for all of the host's threads, which gives back to the system what is free. The C library reads these as a
 * process begins, so whoever starts the host sets them, and the host keeps them from the programs that it starts.
 */
export const HOST_ALLOCATOR = { MALLOC_ARENA_MAX: '1', MALLOC_TRIM_THRESHOLD_: '131072' } as const;
