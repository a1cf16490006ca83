import type { OrderedStamp } from '../../../contracts/coordinator/gatewayWire.ts';
import type { TailPage } from '../../../contracts/coordinator/tailPage.ts';
import type { TestPage } from '../../testing/testPorts.ts';
import type { Change, Entry } from '../agentState.ts';

type Told = Change & { ordered: OrderedStamp };

/** One transcript as a page keeps it: read once, then changed by events, and read again only after a gap. */
export async function openThreadCopy(page: TestPage, read: { id: string; limit: number }) {
  let entries: Entry[] = [];
  let last: OrderedStamp = { replicaKey: '', epoch: '', sequence: 0 };
  let seen = 0;
  const copy = {
    reads: 0,
    /** Entries that came although they were there already. */
    doubled: [] as string[],
    async readAgain() {
      const answer = await page.call<TailPage>('getAgentTranscriptTail', read);
      entries = [...answer.entries] as Entry[];
      last = answer.ordered;
      copy.reads++;
    },
    async entries(): Promise<Entry[]> {
      for (; seen < page.events.all.length; seen++) {
        const event = page.events.all[seen];
        if (event?.family !== 'transcript') continue;
        const told = event.payload as unknown as Told;
        const { ordered } = told;
        if (ordered.replicaKey !== last.replicaKey) continue;
        const isNext = ordered.epoch === last.epoch && ordered.sequence === last.sequence + 1;
        if (isNext) change(told);
        else if (ordered.epoch !== last.epoch || ordered.sequence > last.sequence) await copy.readAgain();
      }
      return entries;
    },
  };
  const change = (told: Told) => {
    last = told.ordered;
    const isOther = (id: string) => (entry: Entry) => entry.id !== id;
    if (told.type === 'cleared') entries = [];
    if (told.type === 'removed') entries = entries.filter(isOther(told.id));
    if (told.type === 'updated')
      entries = entries.map((entry) => (entry.id === told.entry.id ? told.entry : entry));
    if (told.type !== 'appended') return;
    if (!entries.every(isOther(told.entry.id))) copy.doubled.push(told.entry.id);
    entries = [...entries, told.entry];
  };
  await copy.readAgain();
  return copy;
}
