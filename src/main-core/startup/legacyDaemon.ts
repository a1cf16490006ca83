import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { DISCOVERY_FILE, parseLocalExecDaemonDiscovery } from '../../contracts/daemon/discoveryRecord.ts';
import { isProcessAlive } from '../../foundation/system/processAlive.ts';
import type { LegacyDaemon } from './legacyHostRetirement.ts';

export const findLegacyDaemon = (dataRoot: string): LegacyDaemon => ({
  readDiscovery: async () =>
    parseLocalExecDaemonDiscovery(JSON.parse(await readFile(join(dataRoot, DISCOVERY_FILE), 'utf8'))),
  isDaemonProcess: async (pid) => /local-exec-daemon/.test(await readFile(`/proc/${pid}/cmdline`, 'utf8')),
  terminate: (pid) => void process.kill(pid),
  isAlive: isProcessAlive,
});
