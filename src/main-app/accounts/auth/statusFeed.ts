import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { AuthStatus } from '../../../contracts/host/authStatus.ts';
import type { AuthContext } from './authContext.ts';

export interface StatusFeed
  extends Pick<AuthContext, 'publish' | 'published' | 'publishCurrent' | 'publishSoon'> {
  subscribe(fn: (status: AuthStatus) => void): () => void;
}

export function createStatusFeed({
  session,
  getStatus,
}: Pick<AuthContext, 'session' | 'getStatus'>): StatusFeed {
  const listeners = createListeners<[AuthStatus]>();
  let last: AuthStatus | null = null;
  let turnOfLast = session.turn;

  const publish = (status: AuthStatus) => {
    last = status;
    turnOfLast = session.turn;
    listeners.tell(status);
  };
  const publishCurrent = async () => {
    for (;;) {
      const [before, { turn }] = [last, session];
      const status = await getStatus();
      // A status that was read before another one was published may be out of date.
      if (last !== before || turn !== session.turn) continue;
      publish(status);
      return status;
    }
  };
  return {
    publish,
    published: () => (turnOfLast === session.turn ? last : null),
    subscribe: listeners.add,
    publishCurrent,
    publishSoon: () =>
      void publishCurrent().catch((error: unknown) =>
        reportDesktopEdgeFailure('mivren-auth', 'auth-status-read', error),
      ),
  };
}
