import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { Guest, GuestHost, GuestOptions } from '../../contract/guests.ts';
import type { Page } from '../../contract/pages.ts';

export interface GuestRoll<Made extends Guest> extends Omit<GuestHost, 'clear'> {
  present(): Made[];
}

/** Decides who is let in, and knows who is there. `make` gives null for an owner that can't have guests. */
export function createGuestRoll<Made extends Guest>(
  make: (owner: Page, options: GuestOptions) => Made | null,
): GuestRoll<Made> {
  const judges = new WeakMap<Page, Set<(guest: GuestOptions) => GuestOptions | null>>();
  const attached = createListeners<[Guest]>();
  const present = new Set<Made>();
  return {
    judgeAttach(owner, fn) {
      const ofOwner = judges.get(owner) ?? new Set();
      judges.set(owner, ofOwner.add(fn));
      return () => void ofOwner.delete(fn);
    },
    attach(owner, wish) {
      const ofOwner = [...(judges.get(owner) ?? [])];
      let options = ofOwner.length > 0 ? wish : null;
      for (const judge of ofOwner) options = options && judge(options);
      const guest = options && make(owner, options);
      if (!guest) return null;
      present.add(guest);
      guest.onEnded(() => void present.delete(guest));
      attached.tell(guest);
      return guest;
    },
    onAttached: attached.add,
    present: () => [...present],
  };
}
