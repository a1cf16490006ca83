/**
 * Gives all of the host's threads one heap, which returns free memory to the system. The C library reads these
 * variables as a process begins, so the program that starts the host sets them, and the host keeps them from the
 * programs that it starts.
 */
export const HOST_ALLOCATOR = { MALLOC_ARENA_MAX: '1', MALLOC_TRIM_THRESHOLD_: '131072' } as const;
