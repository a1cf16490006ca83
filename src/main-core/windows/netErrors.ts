/** The browser's number for a load that was given up. It leaves the page as it was, and is no failure. */
export const ABORTED_LOAD = -3;
