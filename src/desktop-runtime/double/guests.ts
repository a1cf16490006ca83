import { createListeners } from '../../foundation/ports/listeners.ts';
import type { GuestHost, GuestOptions, Partition, Partitions } from '../contract/guests.ts';
import type { Page } from '../contract/pages.ts';
import type { PageDouble } from './pages.ts';

/** What the pages of a partition ask for, and whether they get it. */
export interface PartitionActs {
  askPermission(kind: string, url: string): boolean;
  download(): boolean;
  request(url: string): boolean;
}

export interface PartitionsDouble {
  partitions: Partitions;
  actsOf(name: string): PartitionActs;
}

export function createPartitions(): PartitionsDouble {
  const all = new Map<string, { partition: Partition; acts: PartitionActs }>();
  const created = createListeners<[Partition]>();
  const named = (name: string) => {
    const present = all.get(name);
    if (present) return present;
    const made = createPartition();
    all.set(name, made);
    created.tell(made.partition);
    return made;
  };
  return {
    partitions: { named: (name) => named(name).partition, onCreated: created.add },
    actsOf: (name) => named(name).acts,
  };
}

function createPartition(): { partition: Partition; acts: PartitionActs } {
  const requestJudges = new Set<(url: string) => boolean>();
  let permits: (kind: string, url: string) => boolean = () => false;
  let mayDownload = () => true;
  return {
    partition: {
      browserName: 'Mozilla/5.0 (X11; Linux x86_64) Chrome/156.0.0.0',
      judgePermission: (fn) => void (permits = fn),
      judgeDownload: (fn) => void (mayDownload = fn),
      judgeRequest(patterns, fn) {
        const covered = patterns.map(readPattern);
        const judge = (url: string) => !covered.some((pattern) => pattern.test(url)) || fn(url);
        requestJudges.add(judge);
        return () => void requestJudges.delete(judge);
      },
    },
    acts: {
      askPermission: (kind, url) => permits(kind, url),
      download: () => mayDownload(),
      request: (url) => [...requestJudges].every((allows) => allows(url)),
    },
  };
}

/** A star stands for any text. */
const readPattern = (pattern: string) => new RegExp(`^${pattern.split('*').map(RegExp.escape).join('.*')}$`);

export interface GuestsDouble {
  guests: GuestHost;
  /** The owner's page asks for a guest in it; null when that is refused. */
  embed(owner: PageDouble, wish: GuestOptions): PageDouble | null;
  /** The owner's document is gone, and its guests with it. */
  leave(owner: Page): void;
}

export function createGuests(makePage: (options: GuestOptions) => PageDouble): GuestsDouble {
  const judges = new Map<Page, Set<(guest: GuestOptions) => GuestOptions | null>>();
  const attached = createListeners<[Page, Page]>();
  const present = new Map<Page, PageDouble[]>();
  return {
    guests: {
      judgeAttach(page, fn) {
        const ofPage = judges.get(page) ?? new Set();
        judges.set(page, ofPage.add(fn));
        return () => void ofPage.delete(fn);
      },
      onAttached: attached.add,
    },
    embed(owner, wish) {
      if (!owner.options.mayEmbedGuests) return null;
      let options: GuestOptions | null = wish;
      for (const judge of judges.get(owner.page) ?? []) options = options && judge(options);
      if (!options) return null;
      const guest = makePage(options);
      present.set(owner.page, [...(present.get(owner.page) ?? []), guest]);
      attached.tell(guest.page, owner.page);
      void guest.page.load(options.url);
      return guest;
    },
    leave(owner) {
      const guests = present.get(owner) ?? [];
      present.delete(owner);
      for (const guest of guests) guest.end();
    },
  };
}
