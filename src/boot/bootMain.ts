import { invariant } from '../foundation/errors/invariant.ts';
import { isUnknownRecord } from '../foundation/validate/records.ts';
import {
  type AppStageExports,
  type CoreStageExports,
  type StageName,
  StartupStop,
} from '../contracts/boot/stages.ts';
import type { BundleRun } from './runBundle.ts';

export interface BootOptions {
  /** Loads what the second stage consists of, and runs none of it. */
  loadAhead(): Promise<void>;
  runBundle(name: StageName): BundleRun;
}

/** Runs the first stage, and the second once the first allows it. */
export async function bootMain({ loadAhead, runBundle }: BootOptions): Promise<void> {
  const core = runCore(runBundle);
  if (!core) return;
  const { exports, codeCache } = core;
  invariant(isCoreStage(exports), 'main-core does not export remainderDue and noteStartupFailed.');
  // The browser is starting, and the host has nothing else to do. What fails now fails again when it is needed.
  loadAhead().catch(() => {});
  try {
    await exports.remainderDue;
    const app = runBundle('main-app');
    invariant(isAppStage(app.exports), 'main-app does not export reportMainCodeCache.');
    app.exports.reportMainCodeCache(codeCache);
    app.exports.reportMainCodeCache(app.codeCache);
  } catch (error) {
    exports.noteStartupFailed(error);
  }
}

function runCore(runBundle: BootOptions['runBundle']): BundleRun | null {
  try {
    // The browser takes longer to start than the first stage to load.
    runBundle('browser-start');
    return runBundle('main-core');
  } catch (error) {
    if (error instanceof StartupStop) return null;
    throw error;
  }
}

const isCoreStage = (exports: unknown): exports is CoreStageExports =>
  isUnknownRecord(exports) &&
  exports.remainderDue instanceof Promise &&
  typeof exports.noteStartupFailed === 'function';

const isAppStage = (exports: unknown): exports is AppStageExports =>
  isUnknownRecord(exports) && typeof exports.reportMainCodeCache === 'function';
