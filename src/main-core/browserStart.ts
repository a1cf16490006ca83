import { join } from 'node:path';
import { StartupStop } from '../contracts/boot/stages.ts';
import { type BegunStart, beginStart } from '../desktop-runtime/chromium/beginStart.ts';
import { openSettingsFile } from './settings/settingsFile.ts';
import { readFacts } from './startup/readFacts.ts';

const start = beginStart(
  readFacts(import.meta.dirname),
  (dataFolder) =>
    openSettingsFile(join(dataFolder, 'settings.json')).read().hardwareAccelerationEnabled ?? true,
);
if (!start) throw new StartupStop();

/** The loader runs this file as a separate bundle. By the time it loads the first stage, the start has begun. */
export const begunStart: BegunStart = start;
