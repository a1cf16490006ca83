import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import type { Port } from '../../../foundation/ports/port.ts';
import type { CallOptions, PortSession } from '../../../foundation/edge/portSession.ts';
import {
  COORDINATOR_METHODS,
  type CoordinatorLegs,
  takesArgs,
} from '../../../contracts/coordinator/methodTable.ts';
import type { SourceFailure } from '../../../contracts/coordinator/sourceFailure.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import { scopeOfCaller } from '../../accounts/backend/callers.ts';
import { openHostSession } from './hostSession.ts';

/** Why the coordinator, or the box behind it, didn't do what the host asked. */
export class CoordinatorCallError extends Error {
  override name = 'CoordinatorCallError';
  readonly failure: SourceFailure;

  constructor(method: string, failure: SourceFailure) {
    super(`${method}: ${failure.message}`);
    this.failure = failure;
  }
}

/** An older box knows no such command. */
export const isUnknownToBox = (error: unknown): boolean =>
  error instanceof CoordinatorCallError && [404, 501].includes(error.failure.httpStatus ?? 0);

/** The coordinator's methods, for the host. While there is no coordinator, calls fail instead of waiting. */
export interface CoordinatorMainDataLegs {
  legs: CoordinatorLegs;
  /** Methods that never wake a sleeping box. */
  backgroundLegs: CoordinatorLegs;
  hasLiveSession(): boolean;
  whenLiveSession(): Promise<void>;
  adoptPort(port: Port): void;
  /** The coordinator is gone. */
  revoke(): void;
  dispose(): void;
}

const DISPOSED = 'Tamb coordinator main-data legs disposed while waiting for a live coordinator session.';

export function createMainDataLegs({
  accountScope,
  onProblem,
}: {
  /** Whose box it is. */
  accountScope(): AccountScope | undefined;
  onProblem(problem: string): void;
}): CoordinatorMainDataLegs {
  let live: PortSession<SourceFailure> | null = null;
  let waiter: PromiseWithResolvers<void> | null = null;
  let isDisposed = false;

  const call = async (method: string, args: unknown, options?: CallOptions): Promise<unknown> => {
    const scope = accountScope();
    if ((scopeOfCaller() ?? scope) !== scope) throw new AccountChangedFailure();
    if (!live)
      throw new Error(
        `Tamb coordinator main-data leg "${method}" has no live coordinator session (coordinator not launched).`,
      );
    const outcome = await live.call(method, args, options);
    if (outcome.status === 'ok') return outcome.value;
    options?.signal?.throwIfAborted();
    // The port closes when its account leaves.
    if (accountScope() !== scope) throw new AccountChangedFailure();
    throw new CoordinatorCallError(method, outcome.failure);
  };
  const legsOf = (demand: Pick<CallOptions, 'demand'>) =>
    Object.fromEntries(
      COORDINATOR_METHODS.map((method) => [
        method,
        takesArgs(method)
          ? (args: unknown, options?: CallOptions) => call(method, args, { ...options, ...demand })
          : (options?: CallOptions) => call(method, null, { ...options, ...demand }),
      ]),
    ) as unknown as CoordinatorLegs;
  const replace = (next: PortSession<SourceFailure> | null) => {
    const previous = live;
    live = next;
    previous?.dispose();
  };

  return {
    legs: legsOf({}),
    backgroundLegs: legsOf({ demand: 'background' }),
    hasLiveSession: () => live !== null,
    whenLiveSession() {
      if (isDisposed) return Promise.reject(new Error(DISPOSED));
      if (live) return Promise.resolve();
      waiter ??= Promise.withResolvers();
      return waiter.promise;
    },
    adoptPort(port) {
      if (isDisposed) return;
      replace(openHostSession(port, { name: 'main-data', opens: true, onProblem }));
      waiter?.resolve();
      waiter = null;
    },
    revoke: () => replace(null),
    dispose() {
      if (isDisposed) return;
      isDisposed = true;
      replace(null);
      waiter?.reject(new Error(DISPOSED));
    },
  };
}
