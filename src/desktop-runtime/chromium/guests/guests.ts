import type { GuestHost, Partitions } from '../../contract/guests.ts';
import type { Session } from '../browser/devtools.ts';
import type { PausedRequest } from '../browser/protocol.ts';
import type { Leases } from '../gate/leases.ts';
import type { PageHandle } from '../pages/pageHandle.ts';
import { createGuest } from './guest.ts';
import { answerWrapper, takeFromGuest } from './guestRequests.ts';
import { createGuestRoll } from './guestRoll.ts';
import { createGuestStorage } from './guestStorage.ts';
import { createPartitions } from './partitions.ts';
import { isGuestAddress } from './wrapper.ts';

export interface GuestSide {
  guests: GuestHost;
  partitions: Partitions;
  /** Null for a request that neither comes from a guest nor asks for a wrapper. */
  take(browser: Session, paused: PausedRequest): Promise<unknown> | null;
  holds(frameId: string): boolean;
  sessions(): Session[];
}

export interface GuestSideParts {
  leases: Leases;
  pages(): PageHandle[];
  browser(): Promise<Session>;
  /** Prepares each guest before its first script runs. */
  dress(guest: Session): void;
}

export function createGuestSide({ leases, pages, browser, dress }: GuestSideParts): GuestSide {
  const partitions = createPartitions();
  const storage = createGuestStorage();
  let hasHadGuests = false;

  const roll = createGuestRoll((page, options) => {
    const owner = pages().find((handle) => handle.page === page);
    if (!owner?.options.mayEmbedGuests || !owner.target || !isGuestAddress(options.url)) return null;
    hasHadGuests = true;
    return createGuest({
      owner,
      options,
      rules: partitions.rulesOf(options.partition),
      leases,
      prepare(target) {
        dress(target.session);
        storage.follow(target);
      },
    });
  });

  const clear = async () => {
    if (!hasHadGuests) return;
    const gone = roll.present().map(({ frames }) => frames.whenGone());
    for (const guest of roll.present()) guest.end();
    // Until then a guest could store again, and so could a worker of its own.
    await Promise.all(gone);
    await storage.clear(await browser(), pages().find(({ target }) => target)?.target?.session);
  };

  return {
    guests: { ...roll, clear },
    partitions,
    take(session, paused) {
      const present = roll.present();
      const asker = present.find(({ frames }) => frames.roleOf(paused.frameId));
      if (asker) return takeFromGuest(session, paused, asker);
      const wrapped = present.find(({ frame }) => frame.src === paused.request.url);
      return wrapped ? answerWrapper(session, paused, wrapped) : null;
    },
    holds: (frameId) => roll.present().some(({ frames }) => frames.roleOf(frameId)),
    sessions: () => roll.present().flatMap(({ frames }) => frames.sessions()),
  };
}
