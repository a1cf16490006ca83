import { errorClassOf } from '../../../foundation/errors/errorText.ts';
import { installInvariantReporter, TambInvariantViolation } from '../../../foundation/errors/invariant.ts';
import { stackLinesOf } from '../../../foundation/errors/stackLines.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { installErrorClient } from '../../platform/errorReports.ts';
import type { Reports } from './reports.ts';

/** A page that fails in a loop soon falls silent. */
const MOST_REPORTS = 50;

const pageTags: Record<string, string> = {};

/** Stands with all that this page reports, also with what failed before anybody took its reports. */
export const tagPageFailures = (name: string, value: string): void => void (pageTags[name] = value);

type PageFailure = Parameters<Reports['reportPageFailure']>[0];

/** Tells the host's crash reports of the page's failures: each kind once, and never with its message. */
export function installCrashClient({ reportPageFailure }: Pick<Reports, 'reportPageFailure'>): void {
  const told = new Set<string>();
  /** What has waited for this client is told while it is installed. */
  let isBootWindow = true;
  const send = ({ tags, ...failure }: PageFailure) =>
    reportPageFailure({
      ...failure,
      tags: { ...pageTags, ...tags, ...(isBootWindow && { boot_window: 'true' }) },
    });
  const tell = (failure: PageFailure) => {
    const key = [failure.area, failure.errorName, failure.stackLines[0]].join('|');
    if (told.has(key) || told.size >= MOST_REPORTS) return;
    told.add(key);
    send(failure);
  };
  const tellDropped = (droppedCaptures: number) =>
    send({
      area: 'boot-window',
      level: 'warning',
      origin: 'handled',
      errorName: 'Error',
      stackLines: [],
      droppedCaptures,
    });
  installErrorClient((error, { area, level = 'error', origin = 'handled', tags }) => {
    // Expected failures are counted by the calls that they end, and broken invariants tell of themselves.
    if (error instanceof ClientError || error instanceof TambInvariantViolation) return;
    tell({ area, level, origin, tags, errorName: errorClassOf(error), stackLines: stackLinesOf(error) });
  }, tellDropped);
  isBootWindow = false;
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
