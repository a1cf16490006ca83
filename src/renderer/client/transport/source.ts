import type { Handle } from '../../../foundation/clock.ts';
import type { CallOptions } from '../../../foundation/edge/portSession.ts';
import type { CoordinatorMethods } from '../../../contracts/coordinator/coordinatorMethods.ts';
import type { MethodArgs } from '../../../contracts/coordinator/methodArgs.ts';
import {
  METHODS_WITHOUT_ARGS,
  type MethodWithoutArgs,
  PAGE_METHODS,
  type PageMethod,
} from '../../../contracts/coordinator/methods.ts';

export interface SourceCallOptions extends CallOptions {
  /** Refuses the call when somebody else's coordinator would get it. */
  expectedAccountSlot?: string;
}

export type SourceMethods = {
  readonly [Method in PageMethod]: Method extends MethodWithoutArgs
    ? (options?: SourceCallOptions) => ReturnType<CoordinatorMethods[Method]>
    : (args: MethodArgs<Method>, options?: SourceCallOptions) => ReturnType<CoordinatorMethods[Method]>;
};

export type TransportState = 'down' | 'connected';
/** Who answers for the transcripts of Bots in the box. */
export type TranscriptSource = 'gateway' | 'server';

export type EventListener = (family: string, payload: unknown) => void;
export type TransportListener = (state: TransportState, reason?: 'port-replacement') => void;
export type TranscriptSourceListener = (kind: TranscriptSource) => void;

interface SourceSubscriptions {
  subscribe(fn: EventListener): Handle;
  subscribeTransportState(fn: TransportListener): Handle;
  subscribeTranscriptSource(fn: TranscriptSourceListener): Handle;
}

/** The coordinator as stores see it: the same object for as long as the window lives. */
export type CoordinatorSource = SourceMethods & SourceSubscriptions;

/** What stands behind the source at the moment: a port, or the queue of calls that wait for one. */
export interface SourceLine extends SourceSubscriptions {
  call(method: PageMethod, args: unknown, options?: SourceCallOptions): Promise<unknown>;
}

const withoutArgs: ReadonlySet<string> = new Set(METHODS_WITHOUT_ARGS);

export const createSourceMethods = (call: SourceLine['call']): SourceMethods =>
  Object.fromEntries(
    PAGE_METHODS.map((method) => [
      method,
      withoutArgs.has(method)
        ? (options?: SourceCallOptions) => call(method, null, options)
        : (args: unknown, options?: SourceCallOptions) => call(method, args, options),
    ]),
  ) as unknown as SourceMethods;
