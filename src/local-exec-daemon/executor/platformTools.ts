import type { LocalExecutorOptions } from './executorContract.ts';
import type { MessagesAccess } from './messagesOps.ts';
import type { LocalToolSet } from './toolSet.ts';

/** What this computer offers beyond commands and files. */
export interface PlatformTools {
  messages?: MessagesAccess;
  toolSets: readonly LocalToolSet[];
}

// LATER(apple-data): the Messages worker pool, the device tools and computer use join here.
export const createPlatformTools = (_options: LocalExecutorOptions): PlatformTools => ({ toolSets: [] });
