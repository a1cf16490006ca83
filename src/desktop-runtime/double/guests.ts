import { createEvents, createListeners } from '../../foundation/ports/listeners.ts';
import type { Value } from '../../foundation/ports/value.ts';
import { createGuestRoll } from '../chromium/guests/guestRoll.ts';
import type { RuledPartitions } from '../chromium/guests/partitions.ts';
import { frameFor } from '../chromium/guests/wrapper.ts';
import type { Guest, GuestChannels, GuestHost } from '../contract/guests.ts';
import type { Page } from '../contract/pages.ts';
import type { PageActs, PageDouble } from './pages.ts';

/** What happens in a guest, and what its bridge finds there. */
export interface GuestHands extends PageActs {
  bridge: Omit<GuestChannels, 'inPage'>;
}

export interface GuestsDouble {
  guests: GuestHost;
  handsOf(guest: Guest): GuestHands;
  /** The owner's document is gone, and its guests with it. */
  leave(owner: Page): void;
}

interface GuestDouble extends Guest {
  owner: Page;
  hands: GuestHands;
}

export interface GuestsParts {
  partitions: RuledPartitions;
  mayEmbed(owner: Page): boolean;
  makePage(): PageDouble;
}

export function createGuests({ partitions, mayEmbed, makePage }: GuestsParts): GuestsDouble {
  const roll = createGuestRoll((owner, options): GuestDouble | null => {
    if (!mayEmbed(owner)) return null;
    const { page, acts, end } = makePage();
    const ended = createListeners();
    const notes = createListeners<[string, Value]>();
    const told = createEvents<string, [Value]>();
    const handlers = new Map<string, (value: Value) => Promise<Value>>();
    const call: GuestChannels['call'] = async (channel, value) => {
      const handler = handlers.get(channel);
      if (!handler) throw new Error(`channel "${channel}" has no handler`);
      return handler(value);
    };
    return {
      page,
      options,
      frame: frameFor(options.url, partitions.rulesOf(options.partition)),
      tell: told.tell,
      onNote: notes.add,
      serve: (channel, fn) => void handlers.set(channel, fn),
      end() {
        if (page.isGone) return;
        end();
        ended.tell();
      },
      onEnded: ended.add,
      owner,
      hands: { ...acts, bridge: { args: options.args ?? [], note: notes.tell, onTold: told.on, call } },
    };
  });
  return {
    guests: { ...roll, clear: async () => roll.present().forEach((guest) => guest.end()) },
    handsOf: (guest) => roll.present().find((present) => present === guest)!.hands,
    leave(owner) {
      for (const guest of roll.present()) if (guest.owner === owner) guest.end();
    },
  };
}
