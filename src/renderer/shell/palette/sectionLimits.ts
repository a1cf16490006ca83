// Shown while nothing is typed. More would push the commands out of sight.
export const FIRST_BOTS = 6;
export const FIRST_THREADS = 3;

// Shown for a query. More would bury the sections below; a longer query finds the others.
/** Also for threads and routines. */
export const MOST_FOUND_BOTS = 20;
export const MOST_FOUND_PLUGINS = 5;
export const MOST_FOUND_PAGES = 5;
