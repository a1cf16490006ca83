import { dirname, join } from 'node:path';
import { readCurrentDeviceSwitches } from '../../foundation/local-tools/currentSettings.ts';
import { createDeviceToolsClient } from '../../foundation/mac-helper/deviceClients.ts';
import { installMacHelper } from '../../foundation/mac-helper/install.ts';
import {
  getSidecarInstallDir,
  helperNameOf,
  type LocatedHelper,
} from '../../foundation/mac-helper/locate.ts';
import { createComputerUseToolSet } from '../computer-use/computerUseToolSet.ts';
import { createMacToolSet } from '../device-tools/macToolSet.ts';
import { MessagesWorkerPool } from '../messages/workerPool.ts';
import type { LocalExecutorOptions } from './executorContract.ts';
import type { PlatformTools } from './platformTools.ts';

/** All that goes through the macOS helper. Neither the worker nor the helper starts before it is needed. */
export function createMacTools(
  helper: LocatedHelper,
  { root, userData, macMailTransport }: LocalExecutorOptions,
): PlatformTools {
  const installDir = getSidecarInstallDir(userData);
  const helperName = helperNameOf(helper.bundlePath);
  return {
    messages: new MessagesWorkerPool(
      join(dirname(process.argv[1] ?? ''), 'messages-worker.js'),
      () => installDir,
    ),
    toolSets: [
      createMacToolSet({
        client: createDeviceToolsClient({ installDir }),
        helperName,
        mailSettings: {
          transport: macMailTransport,
          sendEnabled: () => readCurrentDeviceSwitches(userData).macMailSend,
        },
      }),
      createComputerUseToolSet({
        findHelper: async () => ({
          program: join(await installMacHelper(helper, installDir), 'Contents', 'MacOS', helperName),
          args: ['computer-use'],
        }),
        // Inside the root, where the Bot can fetch them.
        screenshotFolder: join(root, '.orvo-bot-screenshots'),
      }),
    ],
  };
}
