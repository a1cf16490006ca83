import type { CodeCache } from '../contracts/boot/stages.ts';
import { takeCore } from '../main-core/hostCore.ts';
import { startAppStage } from './appStage.ts';
import { reportMainCodeCache as reportCodeCache } from './reportMainCodeCache.ts';

const core = takeCore();

export const reportMainCodeCache = (codeCache: CodeCache): void =>
  reportCodeCache(codeCache, core.folders.userData);

startAppStage(core).catch(core.noteStartupFailed);
