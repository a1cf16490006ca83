import { ownSurroundings } from '../../foundation/mac-helper/callMacHelper.ts';
import { locateMacHelper } from '../../foundation/mac-helper/locate.ts';
import { createObsidianProvider } from '../device-tools/obsidian/obsidianProvider.ts';
import type { LocalExecutorOptions } from './executorContract.ts';
import { createMacTools } from './macTools.ts';
import type { MessagesAccess } from './messagesOps.ts';
import type { LocalToolSet } from './toolSet.ts';

/** What this computer offers beyond commands and files. */
export interface PlatformTools {
  messages?: MessagesAccess;
  toolSets: readonly LocalToolSet[];
}

export function createPlatformTools(options: LocalExecutorOptions): PlatformTools {
  const obsidian = createObsidianProvider({ rootDir: options.userData });
  const helper = process.platform === 'darwin' ? locateMacHelper(ownSurroundings()) : undefined;
  const mac = helper && createMacTools(helper, options);
  return { ...mac, toolSets: [obsidian, ...(mac?.toolSets ?? [])] };
}
