import { errorClassOf } from '../../../foundation/errors/errorText.ts';
import { installInvariantReporter, TambInvariantViolation } from '../../../foundation/errors/invariant.ts';
import { stackLinesOf } from '../../../foundation/errors/stackLines.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { installErrorClient } from '../../platform/errorReports.ts';
import type { Reports } from './reports.ts';

/** A page that fails in a loop soon falls silent. */
const MOST_REPORTS = 50;

/** Tells the host's crash reports of the page's failures: each kind once, and never with its message. */
export function installCrashClient({ reportPageFailure }: Pick<Reports, 'reportPageFailure'>): void {
  const told = new Set<string>();
  const tell = (failure: Parameters<typeof reportPageFailure>[0]) => {
    const key = [failure.area, failure.errorName, failure.stackLines[0]].join('|');
    if (told.has(key) || told.size >= MOST_REPORTS) return;
    told.add(key);
    reportPageFailure(failure);
  };
  const tellDropped = (droppedCaptures: number) =>
    reportPageFailure({
      area: 'boot-window',
      level: 'warning',
      origin: 'handled',
      errorName: 'Error',
      stackLines: [],
      droppedCaptures,
    });
  installErrorClient((error, { area, level = 'error', origin = 'handled' }) => {
    // Expected failures are counted by the calls that they end, and broken invariants tell of themselves.
    if (error instanceof ClientError || error instanceof TambInvariantViolation) return;
    tell({ area, level, origin, errorName: errorClassOf(error), stackLines: stackLinesOf(error) });
  }, tellDropped);
  installInvariantReporter(({ name, frame }) =>
    tell({
      area: 'invariant',
      level: 'error',
      origin: 'handled',
      errorName: name,
      stackLines: frame === null ? [] : [`    ${frame}`],
    }),
  );
}
