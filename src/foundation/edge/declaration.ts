import {
  type CheckedRecord,
  type RpcFields,
  rpcObject,
  type StandardSchema,
} from '../validate/rpcValidator.ts';

/** `schema` checks the arguments before a handler sees them. `result` exists only as a type. */
export interface MethodWithArgs<Args, Result> {
  readonly schema: StandardSchema<Args>;
  readonly result?: () => Result;
}

export interface MethodWithoutArgs<Result> {
  readonly schema: null;
  readonly result?: () => Result;
}

export type EdgeMethods = Readonly<
  Record<string, MethodWithArgs<unknown, unknown> | MethodWithoutArgs<unknown>>
>;

/** What a handler gets. Without declared arguments nothing is checked, so nothing is known. */
export type ArgsOf<Method> = Method extends MethodWithArgs<infer Args, unknown> ? Args : unknown;

export type ResultOf<Method> = Method extends { readonly result?: () => infer Result } ? Result : never;

/**
 * The same declaration is compiled into both sides, which derive the channel names from it. `Events` maps the names
 * of the host's events to their payloads; it exists only as a type, since events aren't checked.
 */
export interface EdgeDeclaration<Methods extends EdgeMethods, Events extends object | null = null> {
  readonly edge: string;
  readonly methods: Methods;
  readonly hasEvents: Events extends null ? false : true;
  readonly events?: () => Events;
}

export type EdgeFailure = { code: string; detail: string };

export type EdgeReplyEnvelope = { ok: true; value?: unknown } | { ok: false; failure: EdgeFailure };

export interface PageTransport {
  /** Rejects when the call can't be delivered, or when nobody serves the channel. */
  invoke(channel: string, payload: unknown): Promise<unknown>;
  on(channel: string, listener: (payload: unknown) => void): () => void;
}

export interface HostTransport<Facts> {
  handle(channel: string, run: (facts: Facts, payload: unknown) => Promise<EdgeReplyEnvelope>): void;
  removeHandler(channel: string): void;
  broadcast(channel: string, payload: unknown): void;
}

export const edgeChannels = (edge: string) => ({
  call: (method: string) => `tamb:${edge}:call:${method}`,
  event: (event: string) => `tamb:${edge}:event:${event}`,
  describe: `tamb:${edge}:describe`,
});

/** `rpcMethod<Result>().args({ … })` settles a method's arguments and result for the host and the pages alike. */
export const rpcMethod = <Result = void>(): MethodBuilder<Result> => ({
  noArgs: { schema: null },
  args: ((declared: RpcFields | StandardSchema<unknown>) => ({
    schema: isSchema(declared) ? declared : rpcObject(declared),
  })) as MethodBuilder<Result>['args'],
});

export interface MethodBuilder<Result> {
  readonly noArgs: MethodWithoutArgs<Result>;
  args<Args>(validator: StandardSchema<Args>): MethodWithArgs<Args, Result>;
  args<const Fields extends RpcFields>(fields: Fields): MethodWithArgs<CheckedRecord<Fields>, Result>;
}

const isSchema = (declared: RpcFields | StandardSchema<unknown>): declared is StandardSchema<unknown> =>
  '~standard' in declared;
