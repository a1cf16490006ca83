import type { AccountKeeper } from './accounts/accountTracker.ts';
import type { BackendAccess } from './accounts/backend/backendAccess.ts';
import type { EdgeSenderFacts } from './main-edge/callerFacts.ts';
import type { ArgsOf, MainEdgeMethod, ResultOf } from '../contracts/host/mainEdge.ts';

export type MainEdgeHandlers = {
  [Method in MainEdgeMethod]: (args: ArgsOf<Method>, caller: EdgeSenderFacts) => Promise<ResultOf<Method>>;
};

export interface ServerRequestContext {
  /** Good for the account that asks, and for no other. */
  access: BackendAccess;
  signal: AbortSignal;
}

/** What the coordinator asks for the Bots that live on the server, by method. The arguments come from a page. */
export type ServerRequests = Record<string, (args: unknown, of: ServerRequestContext) => Promise<unknown>>;

/** What one area of the host brings along. Each method belongs to exactly one. */
export interface HostArea extends AccountKeeper {
  name: string;
  handlers: readonly Partial<MainEdgeHandlers>[];
  serverRequests?: readonly ServerRequests[];
  /** Whether something that the user sends or saves is on its way. An update waits for it. */
  isTransferring?(): boolean;
  /** Whether it holds what would be lost by a restart that nobody has asked for. */
  holdsUnsaved?(): boolean;
  /** Work that a quit must not cut off. */
  finishBeforeQuit?(): Promise<void>;
  dispose?(): void;
}
