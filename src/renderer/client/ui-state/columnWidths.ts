export const SIDEBAR_WIDTH = { least: 240, usual: 280, most: 400 } as const;
export const INFO_PANE_WIDTH = { least: 280, usual: 320 } as const;
export const LEAST_CHAT_WIDTH = 480;
/** For a thread beside its Bot's main chat. */
export const LEAST_THREAD_WIDTH = 400;
