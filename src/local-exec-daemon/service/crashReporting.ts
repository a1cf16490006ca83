import { type DaemonReport, leaveDaemonReport } from '../../contracts/daemon/daemonReports.ts';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { stackLinesOf } from '../../foundation/errors/stackLines.ts';
import type { Instruments } from '../exec/context.ts';

/** Leaves reports for the host, which sends them. */
export interface DaemonReporting {
  reportCrash(error: unknown, origin: string): void;
  reportOutage(outage: Omit<Extract<DaemonReport, { kind: 'watch-outage' }>, 'kind'>): void;
  instruments: Instruments;
}

/** Its kind and where it was thrown. The message stays out: it may hold a command, or what one printed. */
export const describeCrash = (error: unknown): string =>
  [errorLogTag(error), ...stackLinesOf(error)].join('\n');

/** Undefined unless the host has named the release. Without one, the user allows no reports. */
export function openDaemonReporting(
  path: string,
  { release }: { release: string | undefined },
): DaemonReporting | undefined {
  if (!release) return undefined;
  const leave = (report: DaemonReport) => leaveDaemonReport(path, report);
  const measure = (name: string, value: number) => {
    if (name === 'shell.output_decoding' || name === 'shell.powershell_phase_ms')
      leave({ kind: 'metric', name, value });
  };
  return {
    reportCrash: (error, origin) =>
      leave({
        kind: 'crash',
        origin,
        release,
        errorName: errorLogTag(error),
        stackLines: stackLinesOf(error),
      }),
    reportOutage: (outage) => leave({ kind: 'watch-outage', ...outage }),
    instruments: {
      // Nobody follows what the daemon does step by step.
      openSpan: () => ({ setAttribute() {}, [Symbol.dispose]() {} }),
      count: (metric) => measure(metric, 1),
      observe: measure,
    },
  };
}
