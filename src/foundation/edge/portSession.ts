import { onAbort } from '../timing/abort.ts';

const PORT_PROTOCOL_VERSION = 1;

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

export interface CallOptions {
  signal?: AbortSignal;
  /** Whether a person waits for the answer; only then is a sleeping box woken. */
  demand?: Demand;
}

export interface SessionEnd {
  outcome: 'closed' | 'requested' | 'protocol-breach';
  detail: string | null;
}

export interface IncomingRequest {
  method: string;
  args: unknown;
  /** Cancelled by the caller, and when the session ends. */
  signal: AbortSignal;
  demand?: Demand;
}

/** One side's books of calls, answers and events on a port. */
export interface PortSession<Failure> {
  /** Never rejects. On a session that has ended, or is ending, it fails at once. */
  call(method: string, args: unknown, options?: CallOptions): Promise<PortOutcome<Failure>>;
  /** Dropped while nobody on the other side has said hello. */
  postEvent(family: string, payload: unknown): void;
  handleMessage(value: unknown): void;
  handlePortClosed(): void;
  /** Asks the other side to end the session. It is settled once that side has closed the port. */
  dispose(): void;
  settled: Promise<SessionEnd>;
}

export interface PortSessionDeps<Failure> {
  port: { post(frame: SessionFrame<Failure>): void; close(): void };
  /** A text says why the value is refused. */
  parseFrame(value: unknown): SessionFrame<Failure> | string;
  /** The side that opens says hello, the other one answers that it is ready. */
  opens: boolean;
  /** Turns what went wrong on this side into a failure: a lost port, a cancelled call, a request that threw. */
  failureOf(error: unknown): Failure;
  /** Without it, a request is a breach of the protocol. */
  dispatchRequest?(request: IncomingRequest): Promise<PortOutcome<Failure>>;
  onEvent?(family: string, payload: unknown): void;
  /** The other side is there. */
  onServing?(session: PortSession<Failure>): void;
}

/** Why a call on an ended session failed. */
export class PortSessionEndedError extends Error {
  override name = 'PortSessionEndedError';
}

type State = 'greeting' | 'serving' | 'ending' | 'settled';

export function createPortSession<Failure>(deps: PortSessionDeps<Failure>): PortSession<Failure> {
  const { port, opens, failureOf } = deps;
  let state: State = 'greeting';
  let lastCall = 0;
  const calls = new Map<string, (outcome: PortOutcome<Failure>) => void>();
  const requests = new Map<string, AbortController>();
  const settled = Promise.withResolvers<SessionEnd>();
  const failed = (error: unknown): PortOutcome<Failure> => ({ status: 'failed', failure: failureOf(error) });
  const isOver = () => state === 'ending' || state === 'settled';

  const leaveBooks = (detail: string | null) => {
    const error = new PortSessionEndedError(detail ?? 'The port has closed.');
    for (const end of [...calls.values()]) end(failed(error));
    for (const request of requests.values()) request.abort(error);
    requests.clear();
  };
  const settle = (end: SessionEnd) => {
    if (state === 'settled') return;
    state = 'settled';
    leaveBooks(end.detail);
    port.close();
    settled.resolve(end);
  };
  const breach = (detail: string) => {
    port.post({ kind: 'lifecycle', phase: 'shutdown', reason: 'protocol-error', detail });
    settle({ outcome: 'protocol-breach', detail });
  };

  const serve = async (frame: SessionFrame<Failure> & { kind: 'request' }) => {
    const { requestId, method, args, demand } = frame;
    if (!deps.dispatchRequest) return breach('this side of the port serves no requests');
    if (requests.has(requestId)) return breach(`request ${requestId} is open already`);
    const controller = new AbortController();
    requests.set(requestId, controller);
    const reply = (outcome: PortOutcome<Failure>) => port.post({ kind: 'reply', requestId, outcome });
    try {
      const outcome = await deps.dispatchRequest({ method, args, demand, signal: controller.signal });
      // A port leaves out members without a value, and an answer has to have one.
      if (!isOver())
        reply(outcome.status === 'ok' ? { status: 'ok', value: outcome.value ?? null } : outcome);
    } catch (error) {
      if (!isOver()) reply(failed(error));
    } finally {
      requests.delete(requestId);
    }
  };

  const greet = (frame: SessionFrame<Failure>) => {
    const greeting = opens ? 'ready' : 'hello';
    if (frame.kind !== 'lifecycle' || frame.phase !== greeting)
      return breach(`${frame.kind === 'lifecycle' ? frame.phase : frame.kind} came before ${greeting}`);
    if (frame.protocolVersion !== PORT_PROTOCOL_VERSION)
      return breach(`unsupported protocol version ${frame.protocolVersion}`);
    state = 'serving';
    if (!opens) port.post({ kind: 'lifecycle', phase: 'ready', protocolVersion: PORT_PROTOCOL_VERSION });
    deps.onServing?.(session);
  };
  const take = (frame: SessionFrame<Failure>) => {
    switch (frame.kind) {
      case 'lifecycle':
        return breach(`${frame.phase} came twice`);
      case 'request':
        return void serve(frame);
      case 'cancel':
        return requests.get(frame.requestId)?.abort(new DOMException('The caller cancelled.', 'AbortError'));
      case 'reply':
        // The answer to a call that was cancelled here is dropped.
        return calls.get(frame.requestId)?.(frame.outcome);
      case 'event':
        return deps.onEvent?.(frame.family, frame.payload);
    }
  };

  const session: PortSession<Failure> = {
    call(method, args, { signal, demand } = {}) {
      if (isOver()) return Promise.resolve(failed(new PortSessionEndedError('The port has closed.')));
      if (signal?.aborted) return Promise.resolve(failed(signal.reason));
      const requestId = String(++lastCall);
      const answer = Promise.withResolvers<PortOutcome<Failure>>();
      const end = (outcome: PortOutcome<Failure>) => {
        calls.delete(requestId);
        cancellation.dispose();
        answer.resolve(outcome);
      };
      const cancellation = onAbort(signal, () => {
        port.post({ kind: 'cancel', requestId });
        end(failed(signal?.reason));
      });
      calls.set(requestId, end);
      try {
        port.post({ kind: 'request', requestId, method, args: args ?? null, ...(demand && { demand }) });
      } catch (error) {
        end(failed(error));
      }
      return answer.promise;
    },
    postEvent(family, payload) {
      // Behind its own hello, the opening side's events arrive in order.
      if (state === 'serving' || (state === 'greeting' && opens))
        port.post({ kind: 'event', family, payload: payload ?? null });
    },
    handleMessage(value) {
      if (state === 'settled') return;
      const frame = deps.parseFrame(value);
      const isShutdown =
        typeof frame !== 'string' && frame.kind === 'lifecycle' && frame.phase === 'shutdown';
      if (isShutdown)
        settle({
          outcome: frame.reason === 'requested' ? 'requested' : 'protocol-breach',
          detail: frame.detail,
        });
      else if (state === 'ending') return;
      else if (typeof frame === 'string') breach(frame);
      else if (state === 'greeting') greet(frame);
      else take(frame);
    },
    handlePortClosed: () => settle({ outcome: state === 'ending' ? 'requested' : 'closed', detail: null }),
    dispose() {
      if (isOver()) return;
      state = 'ending';
      leaveBooks(null);
      port.post({ kind: 'lifecycle', phase: 'shutdown', reason: 'requested', detail: null });
    },
    settled: settled.promise,
  };
  if (opens) port.post({ kind: 'lifecycle', phase: 'hello', protocolVersion: PORT_PROTOCOL_VERSION });
  return session;
}
