import { cpus, totalmem } from 'node:os';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { launchId } from './launchId.ts';

const MOST_DISPLAYS = 16;
const MOST_SCALE_FACTORS = 4;
const MOST_MEMORY_GB = 1024;

/** The computer, as far as it explains how the app fares. Undefined when the system won't tell. */
export async function machineFactsForFeedback({
  mainWindows,
  runtime,
}: Pick<HostCore, 'mainWindows' | 'runtime'>) {
  const { facts, life, system } = runtime;
  try {
    const displays = system.displays.all();
    const window = mainWindows.current();
    return {
      launchId,
      appVersion: facts.appVersion,
      platform: `${facts.platform}-${facts.arch}`,
      cpu: describeProcessors(cpus()),
      memoryGb: Math.min(MOST_MEMORY_GB, Math.round(totalmem() / 2 ** 30)),
      runtimeVersion: process.version,
      engineVersion: await life.engineVersion(),
      displayCount: Math.min(MOST_DISPLAYS, displays.length),
      scaleFactors: displays.slice(0, MOST_SCALE_FACTORS).map(({ scale }) => scale),
      ...(window && { windowScaleFactor: system.displays.near(window.state.outer).scale }),
    };
  } catch (error) {
    reportDesktopEdgeFailure('feedback-submit', 'machine-facts', error);
    return undefined;
  }
}

/** The maker and the number of cores, such as "amd-16": a model's full name is rare enough to know a user by. */
function describeProcessors(processors: readonly { model: string }[]): string {
  const maker = /intel|amd|apple|qualcomm/i.exec(processors[0]?.model ?? '')?.[0].toLowerCase() ?? 'other';
  return `${maker}-${processors.length}`;
}
