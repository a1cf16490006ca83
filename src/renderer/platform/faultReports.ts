import {
  type FaultBridge,
  type FaultOrigin,
  type FaultPhase,
  faultClassOf,
  REPORTED_SURFACES,
} from '../../contracts/bridges/faultReport.ts';
import { isOneOf } from '../../foundation/validate/records.ts';
import { captureUncaught, isAccountChangedError } from './errorReports.ts';
import type { EntrypointCatalog } from './navigation/entrypointCatalog.ts';

export interface EntrypointErrorEvent {
  readonly entrypointId: string;
  readonly surface: string;
  readonly phase: FaultPhase | 'availability';
  readonly error: unknown;
  /** What ran when it failed, where the phase doesn't say. */
  readonly source?: string;
}

export interface FaultReporter {
  bridge: FaultBridge;
  readonly faults: Record<FaultOrigin, number>;
  readonly reportedEntrypointErrors: Set<string>;
}

/** A page with the app's bridge, which may not offer to take faults. */
export type FaultWindow = Pick<Window, 'addEventListener'> & {
  readonly tamb?: { readonly faults?: FaultBridge };
};

const FAULTS_PER_ORIGIN = 20;

const reporters = new WeakMap<FaultWindow, FaultReporter>();

/** Reports what nothing in the page caught. A page that fails in a loop soon falls silent. */
export function installFaultReporter(page: FaultWindow, bridge: FaultBridge): FaultReporter {
  const known = reporters.get(page);
  if (known) return Object.assign(known, { bridge });
  const reporter: FaultReporter = {
    bridge,
    faults: { error: 0, unhandled_rejection: 0 },
    reportedEntrypointErrors: new Set(),
  };
  const report = (origin: FaultOrigin, error: unknown) => {
    if (reporter.faults[origin] >= FAULTS_PER_ORIGIN) return;
    reporter.faults[origin]++;
    captureUncaught(error, origin);
    reporter.bridge.report({ kind: 'renderer_fault', origin, errorClass: faultClassOf(error) });
  };
  page.addEventListener('error', ({ error }) => {
    // Scripts of other origins, and resources that didn't load, report no error object.
    if (error !== undefined && error !== null) report('error', error);
  });
  page.addEventListener('unhandledrejection', (event) => {
    if (isAccountChangedError(event.reason)) event.preventDefault();
    else report('unhandled_rejection', event.reason);
  });
  reporters.set(page, reporter);
  return reporter;
}

/** Null in a window that can't report. */
export function createEntrypointErrorReporter(
  page: FaultWindow,
  { entrypointsById }: Pick<EntrypointCatalog, 'entrypointsById'>,
): ((event: EntrypointErrorEvent) => void) | null {
  const bridge = page.tamb?.faults;
  if (!bridge) return null;
  const reporter = installFaultReporter(page, bridge);

  return ({ entrypointId, surface, phase, error }) => {
    if (phase === 'availability' || !isOneOf(REPORTED_SURFACES, surface)) return;
    const isKnown = entrypointId === 'home' || Object.hasOwn(entrypointsById, entrypointId);
    const entrypoint = isKnown ? entrypointId : 'unknown';
    const errorClass = faultClassOf(error);
    const key = [entrypoint, surface, phase, errorClass].join('|');
    if (reporter.reportedEntrypointErrors.has(key)) return;
    reporter.reportedEntrypointErrors.add(key);
    reporter.bridge.report({ kind: 'entrypoint_error', entrypoint, surface, phase, errorClass });
  };
}
