import { createPendingEpochCounter } from '../../../foundation/model/settings/pendingEpochCounter.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { createTaskQueue, type TaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { captureError } from '../../platform/errorReports.ts';
import { createBackoffReader } from '../reads/backoffReader.ts';
import { type AccountRecord, normalizePins } from './accountRecord.ts';
import type { RecordSlice } from './recordSlice.ts';

/** Each method gives null if there is no list, or for `set`, if the box wasn't reached. */
export interface PinnedAgentsBox {
  get(): Promise<readonly string[] | null>;
  /** The backend's copy, which is there also while the box sleeps. */
  readServer(): Promise<readonly string[] | null>;
  set(agentIds: readonly string[]): Promise<readonly string[] | null>;
}

export interface PinnedAgentsDeps {
  box: PinnedAgentsBox;
  account: Pick<RecordSlice<AccountRecord>, 'record' | 'change'>;
  isBoxAsleep: CellView<boolean>;
  clock: Clock;
  /** The user's change was taken back. */
  onRefused(error: unknown): void;
}

interface PinSyncState {
  /** The last list that was saved here or came from the box. */
  fallback: readonly string[];
  /** The list that the unsent changes started from. Null if an earlier run made some, since nobody knows which. */
  base: readonly string[] | null;
  /** Whether `base` was read in this run. If not, others may have changed much since. */
  isBaseRead: boolean;
  /** What the user has unpinned since the box last answered. The box may have it from a write whose answer was lost. */
  takenOff: readonly string[];
  /** Whether the pins that this computer had by itself are in the box's list. `blocked`: it refused them. */
  cacheJoin: 'joined' | 'pending' | 'blocked';
  cachedBeforeJoin: readonly string[];
  /** The box couldn't be reached with the last change. */
  isUnsent: boolean;
  /** Each write brings a whole list, so none may overtake the one before. */
  writesInOrder: TaskQueue;
}

const warn = (error: unknown) => captureError(error, { area: 'pinned-agents', level: 'warning' });

/** Null when the box has them all. */
function joinPins(cached: readonly string[], ofBox: readonly string[] | null): string[] | null {
  const missing = cached.filter((id) => !ofBox?.includes(id));
  return missing.length === 0 ? null : [...(ofBox ?? []), ...missing];
}

/** Applies the user's changes to the newest list, so that what others have pinned or taken off meanwhile stays so. */
function onNewest(own: PinSyncState, wanted: readonly string[], newest: readonly string[]) {
  const { base, takenOff, cacheJoin } = own;
  if (!base || structuralEquals(newest, base)) return wanted;
  const added = cacheJoin === 'joined' ? wanted.filter((id) => !base.includes(id)) : wanted;
  const others = newest.filter((id) => !takenOff.includes(id));
  return joinPins(added, others) ?? others;
}

/**
 * Keeps the page's pins and the box's in step. A change shows at once and goes to the box, whose answer counts
 * unless another change followed. A read counts only when it is the newest and no change overlapped it. Pins that
 * the box hasn't heard of are never replaced by its list: they are sent when it next answers.
 */
export function createPinnedAgents({ box, account, isBoxAsleep, clock, onRefused }: PinnedAgentsDeps) {
  const pinnedAgents = createCell<readonly string[]>([], { name: 'pinned-agents' });
  const writes = createPendingEpochCounter();
  const loads = createStaleGuard();
  /** Null without an account. A new record for each, which also tells late answers apart. */
  let sync: PinSyncState | null = null;
  let lastLoad: 'under-way' | 'failed' | 'done' = 'done';

  const rereader = createBackoffReader({
    name: 'pinned-agents-reread',
    clock,
    facts: () => ({
      isStale: sync !== null && (lastLoad !== 'done' || sync.isUnsent),
      isInFlight: lastLoad === 'under-way',
    }),
    isOnline: () => !isBoxAsleep.get(),
    retry: () => void load(),
  });
  const stopFollowingBox = isBoxAsleep.subscribe(rereader.evaluate);

  const keep = (own: PinSyncState, list: readonly string[]) => {
    own.fallback = list;
    pinnedAgents.set(list);
    account.change({
      pinnedAgentIds: list,
      hasJoinedCachedPins: own.cacheJoin === 'joined' && !own.isUnsent,
      arePinsUnsent: own.cacheJoin === 'joined' && own.isUnsent,
    });
  };
  const noteRead = (own: PinSyncState, list: readonly string[]) =>
    Object.assign(own, { base: list, isBaseRead: true });
  const keepListOfBox = (own: PinSyncState, list: readonly string[]) => {
    Object.assign(own, { cacheJoin: 'joined', cachedBeforeJoin: [], isUnsent: false, takenOff: [] });
    keep(own, normalizePins(list));
    noteRead(own, own.fallback);
  };

  /** The list to send. Null while nobody can tell what others have pinned: sending would remove that. */
  async function settle(own: PinSyncState, list: readonly string[]): Promise<readonly string[] | null> {
    if (!own.base) return list;
    const ofBox = await box.get().catch(warn);
    // The backend's copy may lack what the box has just taken from here.
    if (!ofBox && own.isBaseRead && !own.isUnsent) return list;
    const newest = ofBox ?? (await box.readServer().catch(warn));
    if (newest) return onNewest(own, list, newest);
    return ofBox === null ? list : null;
  }

  async function write(own: PinSyncState, list: readonly string[], refuse: (error: unknown) => void) {
    pinnedAgents.set(list);
    const end = writes.begin();
    const epoch = writes.snapshot();
    const isOvertaken = () => own !== sync || writes.snapshot() !== epoch;
    try {
      const echo = await own.writesInOrder.run(async () => {
        const settled = isOvertaken() ? null : await settle(own, list);
        if (!settled || isOvertaken()) return null;
        const answer = await box.set(settled);
        // Later changes start from this list, which lacks what `settled` has of others.
        if (answer) own.base = list;
        return answer;
      });
      if (isOvertaken()) return;
      if (echo) return keepListOfBox(own, echo);
      own.isUnsent = true;
      if (own.cacheJoin !== 'joined') own.cachedBeforeJoin = list;
      keep(own, list);
    } catch (error) {
      warn(error);
      // The newer list holds this change too, and tells how it fared.
      if (isOvertaken()) return;
      end();
      own.isUnsent = false;
      refuse(error);
      await load();
    } finally {
      end();
      rereader.evaluate();
    }
  }

  async function load() {
    const own = sync;
    if (!own) return;
    const epoch = writes.snapshot();
    const isSuperseded = loads.supersede();
    const isStale = () => isSuperseded() || writes.isStale(epoch);
    lastLoad = 'under-way';
    const ofBox = await box.get().catch(warn);
    if (isSuperseded()) return;
    lastLoad = ofBox === undefined ? 'failed' : 'done';
    if (!isStale()) await (ofBox === undefined ? fallBack(own, isStale) : takeList(own, ofBox, isStale));
    rereader.evaluate();
  }

  async function takeList(own: PinSyncState, ofBox: readonly string[] | null, isStale: () => boolean) {
    const unjoined = own.cacheJoin === 'pending' ? joinPins(own.cachedBeforeJoin, ofBox) : null;
    const unsent = ofBox ? onNewest(own, own.fallback, ofBox) : own.fallback;
    const toWrite = own.isUnsent ? unsent : unjoined;
    noteRead(own, ofBox ?? []);
    own.isUnsent = false;
    if (toWrite)
      return write(own, toWrite, (error) => {
        if (own.cacheJoin === 'pending') own.cacheJoin = 'blocked';
        else onRefused(error);
      });
    keepListOfBox(own, ofBox ?? own.fallback);
    if (!ofBox) await fallBack(own, isStale);
  }

  async function fallBack(own: PinSyncState, isStale: () => boolean) {
    const ofServer = own.isUnsent ? null : await box.readServer().catch(warn);
    if (isStale()) return;
    if (ofServer) noteRead(own, ofServer);
    keep(own, ofServer ? normalizePins([...ofServer, ...own.cachedBeforeJoin]) : own.fallback);
  }

  const change = (list: readonly string[]) => {
    if (!sync) return;
    const wanted = normalizePins(list);
    sync.takenOff = [...sync.takenOff, ...pinnedAgents.get()].filter((id) => !wanted.includes(id));
    void write(sync, wanted, onRefused);
  };
  const setPinnedAgent = (agentId: string, isPinned: boolean) => {
    const pins = pinnedAgents.get();
    if (pins.includes(agentId) !== isPinned)
      change(isPinned ? [...pins, agentId] : pins.filter((id) => id !== agentId));
  };
  const reset = () => {
    sync = null;
    lastLoad = 'done';
    writes.reset();
    loads.invalidate();
    pinnedAgents.set([]);
    rereader.evaluate();
  };

  return {
    members: {
      pinnedAgents: pinnedAgents as CellView<readonly string[]>,
      setPinnedAgent,
      /** Pins that the caller doesn't show, such as those of hidden Bots, stay, behind the others. */
      reorderPinnedAgents: (agentIds: readonly string[]) => change([...agentIds, ...pinnedAgents.get()]),
      loadPinnedAgentsFromBox: () => void load(),
    },
    /** The account's record has been read. */
    begin() {
      const { pinnedAgentIds, hasJoinedCachedPins, arePinsUnsent: isUnsent } = account.record.get();
      const isJoined = hasJoinedCachedPins || isUnsent;
      sync = {
        fallback: pinnedAgentIds,
        base: isUnsent ? null : pinnedAgentIds,
        isBaseRead: false,
        takenOff: [],
        cacheJoin: isJoined ? 'joined' : 'pending',
        cachedBeforeJoin: isJoined ? [] : pinnedAgentIds,
        isUnsent,
        writesInOrder: createTaskQueue(),
      };
      pinnedAgents.set(pinnedAgentIds);
    },
    reset,
    dispose() {
      stopFollowingBox();
      rereader.dispose();
      reset();
    },
  };
}
