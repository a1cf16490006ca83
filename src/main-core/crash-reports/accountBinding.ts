import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { createStaleGuard } from '../../foundation/tasks/staleGuard.ts';
import type { ScrubMode } from './scrubEnvelope.ts';

export interface AccountBinding {
  /** Waits while it isn't known who is signed in, or what that user allows. */
  mode(): Promise<ScrubMode>;
  /** Reports from now on are this account's. */
  syncTambSentryAccount(status: AuthStatus): Promise<void>;
  /** Nobody will ever be known: only the fact of a fatal failure leaves. */
  giveUp(): void;
}

export function createAccountBinding({
  setUser,
  mayKeepData,
  purgeQueue,
}: {
  setUser(user: { id: string } | null): void;
  /** Whether the signed-in user lets the service keep anything. */
  mayKeepData(): Promise<boolean>;
  purgeQueue(): Promise<unknown>;
}): AccountBinding {
  const bindings = createStaleGuard();
  let bound = Promise.withResolvers<ScrubMode>();
  let current: string | null | undefined;

  return {
    mode: () => bound.promise,
    giveUp: () => bound.resolve('fatal-metadata'),
    async syncTambSentryAccount(status) {
      if (status.kind === 'logging-in') return;
      const id = (status.kind === 'logged-in' && status.authId) || null;
      if (id === current) return;
      current = id;
      const isStale = bindings.supersede();
      // Whoever waits already goes on waiting for the newest account.
      const waited = bound;
      bound = Promise.withResolvers();
      void bound.promise.then(waited.resolve);
      setUser(id === null ? null : { id });
      const mode = id === null || (await mayKeepData()) ? 'scrubbed' : 'fatal-metadata';
      if (isStale()) return;
      // What waits on disk may hold more than this user allows.
      if (mode === 'fatal-metadata') await purgeQueue();
      bound.resolve(mode);
    },
  };
}
