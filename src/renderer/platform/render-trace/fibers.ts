/** At most this many parts of React's tree are looked at in one commit. */
export const FIBER_CAP = 5000;

/** What tracing reads of React's tree. React promises none of it to anybody but its own developer tools. */
export interface Fiber {
  readonly type: unknown;
  readonly elementType: unknown;
  readonly child: Fiber | null;
  readonly sibling: Fiber | null;
  readonly return: Fiber | null;
  /** The same fiber as it was before; null for a new one. */
  readonly alternate: Fiber | null;
  /** Holds the effects of a function component. */
  readonly updateQueue?: unknown;
  /** With all that lies below. Only the profiling build measures it. */
  readonly actualDuration?: number;
  /** Negative for what hasn't rendered. */
  readonly actualStartTime?: number;
}

/** The number that the build has given a component; most have none. */
export function componentIdOf({ type, elementType }: Fiber): number | undefined {
  const id =
    (elementType as { traceId?: unknown } | null)?.traceId ?? (type as { traceId?: unknown } | null)?.traceId;
  return typeof id === 'number' ? id : undefined;
}

export const isFiber = (value: unknown): value is Fiber =>
  typeof value === 'object' && value !== null && 'child' in value && 'alternate' in value;
