import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';

export const FAULT_CLASSES = [
  'dom_exception',
  'non_error',
  'error',
  'type_error',
  'range_error',
  'reference_error',
  'syntax_error',
  'eval_error',
  'uri_error',
  'aggregate_error',
  'other',
] as const;
/** All that a report says of an error. Messages may hold what the user wrote. */
export type FaultClass = (typeof FAULT_CLASSES)[number];

const classOfPrototype = new Map<unknown, FaultClass>([
  [Error.prototype, 'error'],
  [TypeError.prototype, 'type_error'],
  [RangeError.prototype, 'range_error'],
  [ReferenceError.prototype, 'reference_error'],
  [SyntaxError.prototype, 'syntax_error'],
  [EvalError.prototype, 'eval_error'],
  [URIError.prototype, 'uri_error'],
  [AggregateError.prototype, 'aggregate_error'],
]);

export function faultClassOf(error: unknown): FaultClass {
  if (error instanceof DOMException) return 'dom_exception';
  if (!(error instanceof Error)) return 'non_error';
  return classOfPrototype.get(Object.getPrototypeOf(error)) ?? 'other';
}

export const FAULT_ORIGINS = ['error', 'unhandled_rejection'] as const;
export type FaultOrigin = (typeof FAULT_ORIGINS)[number];

export const FAULT_PHASES = ['chunk_load', 'preload', 'render'] as const;
export type FaultPhase = (typeof FAULT_PHASES)[number];

export const REPORTED_SURFACES = ['home', 'workspace', 'overlay'] as const;

export type FaultReport =
  /** The page got nothing from the host, and stays blank. */
  | { kind: 'preload_failed'; errorClass: FaultClass }
  /** Something that nothing in the page caught. */
  | { kind: 'renderer_fault'; origin: FaultOrigin; errorClass: FaultClass }
  /** A view that couldn't be loaded or drawn. */
  | {
      kind: 'entrypoint_error';
      entrypoint: string;
      surface: (typeof REPORTED_SURFACES)[number];
      phase: FaultPhase;
      errorClass: FaultClass;
    };

/** Takes reports to the host, which keeps a record of how reliable the app is. */
export interface FaultBridge {
  report(report: FaultReport): void;
}

/** Such as `settings/usage`. */
const ENTRYPOINT_ID = /^(?=.{1,128}$)[a-z0-9-]+(?:\/[a-z0-9-]+)*$/;

/** Null for what no page of ours would report. */
export function parseFaultReport(value: unknown): FaultReport | null {
  if (!isUnknownRecord(value) || !isOneOf(FAULT_CLASSES, value.errorClass)) return null;
  const { kind, origin, entrypoint, surface, phase, errorClass } = value;
  if (kind === 'preload_failed') return { kind, errorClass };
  if (kind === 'renderer_fault') return isOneOf(FAULT_ORIGINS, origin) ? { kind, origin, errorClass } : null;
  const isView = typeof entrypoint === 'string' && ENTRYPOINT_ID.test(entrypoint);
  return kind === 'entrypoint_error' &&
    isView &&
    isOneOf(REPORTED_SURFACES, surface) &&
    isOneOf(FAULT_PHASES, phase)
    ? { kind, entrypoint, surface, phase, errorClass }
    : null;
}
