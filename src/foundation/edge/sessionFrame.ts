export type Demand = 'person' | 'background';

export type PortOutcome<Failure> = { status: 'ok'; value: unknown } | { status: 'failed'; failure: Failure };

export type LifecycleFrame =
  | { kind: 'lifecycle'; phase: 'hello' | 'ready'; protocolVersion: number }
  | { kind: 'lifecycle'; phase: 'shutdown'; reason: 'requested'; detail: null }
  | { kind: 'lifecycle'; phase: 'shutdown'; reason: 'protocol-error'; detail: string };

/** All that a port session sends and takes. */
export type SessionFrame<Failure> =
  | LifecycleFrame
  | { kind: 'request'; requestId: string; method: string; args: unknown; demand?: Demand }
  | { kind: 'cancel'; requestId: string }
  | { kind: 'reply'; requestId: string; outcome: PortOutcome<Failure> }
  | { kind: 'event'; family: string; payload: unknown };
