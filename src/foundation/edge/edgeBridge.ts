import { errorMessage } from '../errors/errorText.ts';
import { readDevToolsHook } from '../resources/inspection.ts';
import { isUnknownRecord } from '../validate/records.ts';
import {
  type EdgeDeclaration,
  type EdgeFailure,
  type EdgeMethods,
  type EdgeReplyEnvelope,
  edgeChannels,
  type MethodWithArgs,
  type PageTransport,
  type ResultOf,
} from './declaration.ts';
import { EdgeCallFailure, edgeCodes } from './edgeCallFailure.ts';

export type EdgeCalls<Methods> = {
  readonly [Name in keyof Methods]: Methods[Name] extends MethodWithArgs<infer Args, unknown>
    ? (args: Args) => Promise<ResultOf<Methods[Name]>>
    : () => Promise<ResultOf<Methods[Name]>>;
};

export type EdgeListeners<Events> = {
  readonly [Name in keyof Events]?: ((payload: Events[Name]) => void) | null;
};

export interface EdgeSubscribe<Events> {
  /** Adds a listener for each event named. The answer removes them all. */
  subscribe(listeners: EdgeListeners<Events>): () => void;
}

export type EdgeBridge<Methods, Events> = EdgeCalls<Methods> &
  (Events extends null ? unknown : EdgeSubscribe<Events>);

export interface EdgeMeasures {
  now(): number;
  record(call: { startMs: number; durationMs: number; detail: EdgeCallDetail }): void;
}

export interface EdgeCallDetail {
  kind: 'rpc';
  edge: string;
  method: string;
  ok: boolean;
  failureCode: string | null;
}

/** A client with a function for each declared method. The host checks the arguments; the page needn't. */
export function createEdgeBridge<Methods extends EdgeMethods, Events extends object | null>(
  declaration: EdgeDeclaration<Methods, Events>,
  transport: PageTransport,
  { measures }: { measures?: EdgeMeasures } = {},
): EdgeBridge<Methods, Events> {
  const { edge, methods, hasEvents } = declaration;
  const channels = edgeChannels(edge);

  const call = async (method: string, args: unknown): Promise<unknown> => {
    let reply: unknown;
    try {
      reply = await transport.invoke(channels.call(method), args);
    } catch (error) {
      const failure = (await refusedAsUnknown(method)) ?? {
        code: edgeCodes.transport,
        detail: errorMessage(error),
      };
      throw new EdgeCallFailure(failure, method);
    }
    if (!isEnvelope(reply)) throw new EdgeCallFailure(outsideEnvelope, method);
    if (!reply.ok) throw new EdgeCallFailure(reply.failure, method);
    return reply.value;
  };

  /** A host of another version may lack the method, which the transport alone can't tell from a lost call. */
  const refusedAsUnknown = async (method: string): Promise<EdgeFailure | null> => {
    try {
      const reply = await transport.invoke(channels.describe, method);
      const isUnknown = isEnvelope(reply) && !reply.ok && reply.failure.code === edgeCodes.unknownMethod;
      return isUnknown ? reply.failure : null;
    } catch {
      return null;
    }
  };

  const run = measures ? measured(edge, call, measures) : call;
  const calls = Object.entries(methods).map(([method, { schema }]) => [
    method,
    schema ? (args: unknown) => run(method, args) : () => run(method, {}),
  ]);
  const subscribe = (listeners: Readonly<Record<string, ((payload: unknown) => void) | null>>) => {
    const removers = Object.entries(listeners).flatMap(([event, listener]) =>
      listener ? [transport.on(channels.event(event), listener)] : [],
    );
    return () => {
      for (const remove of removers.splice(0)) remove();
    };
  };

  readDevToolsHook()?.register({ kind: 'rpc-edge', role: 'bridge', declaration, trust: [] });
  return Object.fromEntries(hasEvents ? [...calls, ['subscribe', subscribe]] : calls) as EdgeBridge<
    Methods,
    Events
  >;
}

/** The answer itself goes on, and so comes no later for being measured. */
const measured =
  (edge: string, call: (method: string, args: unknown) => Promise<unknown>, measures: EdgeMeasures) =>
  (method: string, args: unknown): Promise<unknown> => {
    const startMs = measures.now();
    const record = (ok: boolean, failureCode: string | null) =>
      measures.record({
        startMs,
        durationMs: measures.now() - startMs,
        detail: { kind: 'rpc', edge, method, ok, failureCode },
      });
    const answer = call(method, args);
    answer.then(
      () => record(true, null),
      (error: unknown) => record(false, error instanceof EdgeCallFailure ? error.code : null),
    );
    return answer;
  };

const outsideEnvelope: EdgeFailure = {
  code: edgeCodes.envelope,
  detail: 'The edge replied outside its envelope.',
};

function isEnvelope(reply: unknown): reply is EdgeReplyEnvelope {
  if (!isUnknownRecord(reply)) return false;
  if (reply.ok === true) return true;
  const { failure } = reply;
  return (
    reply.ok === false &&
    isUnknownRecord(failure) &&
    typeof failure.code === 'string' &&
    typeof failure.detail === 'string'
  );
}
