import type { Handle } from '../../../foundation/clock.ts';
import type { CallOptions } from '../../../foundation/edge/portSession.ts';
import {
  type MethodArgs,
  type MethodReply,
  PAGE_METHODS,
  type PageMethod,
  takesArgs,
} from '../../../contracts/coordinator/methodTable.ts';
import { addressedToService, type ArgsByKey } from './sessionAddress.ts';

export interface SourceCallOptions extends CallOptions {
  /** Refuses the call when somebody else's coordinator would get it. */
  expectedAccountSlot?: string;
}

export type SourceMethods = {
  readonly [Method in PageMethod]: MethodArgs<Method> extends null
    ? (options?: SourceCallOptions) => Promise<MethodReply<Method>>
    : (args: ArgsByKey<MethodArgs<Method>>, options?: SourceCallOptions) => Promise<MethodReply<Method>>;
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

export const createSourceMethods = (call: SourceLine['call']): SourceMethods =>
  Object.fromEntries(
    PAGE_METHODS.map((method) => [
      method,
      takesArgs(method)
        ? (args: unknown, options?: SourceCallOptions) => call(method, addressedToService(args), options)
        : (options?: SourceCallOptions) => call(method, null, options),
    ]),
  ) as unknown as SourceMethods;
