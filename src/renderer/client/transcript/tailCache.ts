import { transcriptReplicaKeyOf } from '../../../contracts/coordinator/gatewayWire.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { DAY_MS } from '../../../foundation/timing/durations.ts';
import { isStringArray } from '../../../foundation/validate/records.ts';
import { sliceDescriptor } from '../persistence/sliceKeys.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { createSerialQueue } from '../serialQueue.ts';
import { contentDigest } from './contentDigest.ts';
import { parseTailRecord, type TranscriptTail, type TranscriptTailRecord, trimTail } from './tailRecord.ts';
import { type ThreadId, threadOfKey } from './transcriptKey.ts';

/**
 * The ends of the account's conversations, each in a stored entry of its own that is read only when needed. The
 * slice's own entry lists them, the most recently written last.
 */
export interface TailCache {
  restore(slot: string | null): void;
  /** Null also when it can't be read: the source will answer anyway. */
  seed(id: ThreadId): Promise<TranscriptTailRecord | null>;
  /** Written a moment later, so that a growing answer isn't stored word by word. */
  keep(id: ThreadId, tail: TranscriptTail): void;
  forget(id: ThreadId): void;
  forgetAgents(agentIds: readonly string[]): void;
  reset(): void;
}

const SLICE = 'transcript-tails';
const WRITE_DELAY_MS = 500;
const CACHED_THREADS = 100;
/** Named sessions come and go; the default one is worth showing at any age. */
const NAMED_SESSION_AGE_MS = 7 * DAY_MS;

interface AccountTails {
  slot: string;
  /** By transcript key, oldest first; with the digest of what this window wrote there. */
  stored: Map<string, string | null>;
  unwritten: Map<string, { id: ThreadId; tail: TranscriptTail }>;
  timer: Handle | null;
}

export function createTailCache({ registry, clock }: { registry: SliceRegistry; clock: Clock }): TailCache {
  const slice = registry.register(SLICE);
  const queue = createSerialQueue('transcript-tails');
  const delay = createDelayPolicy({ name: 'transcript-tail-write', delayMs: WRITE_DELAY_MS, clock });
  let account: AccountTails | null = null;

  /** Work for an account that has been left never runs. */
  const post = (work: (tails: AccountTails) => Promise<void>) => {
    const tails = account;
    if (tails) queue.post(() => (tails === account ? work(tails) : undefined));
  };

  const remove = async ({ slot, stored }: AccountTails, key: string) => {
    stored.delete(key);
    await slice.removeSub(slot, key);
  };

  const write = async (tails: AccountTails, id: ThreadId, whole: TranscriptTail) => {
    const { slot, stored } = tails;
    const key = transcriptReplicaKeyOf(id);
    const tail = trimTail(whole);
    if (tail.entries.length === 0) return stored.has(key) ? remove(tails, key) : undefined;
    const digest = contentDigest(JSON.stringify([tail.entries, tail.cloudAgentPeerIds]));
    if (stored.get(key) === digest) return;
    const { sessionId } = id;
    await slice.writeSub(slot, key, { ...tail, persistedAt: clock.now(), ...(sessionId && { sessionId }) });
    const wasNewest = [...stored.keys()].at(-1) === key;
    stored.delete(key);
    stored.set(key, digest);
    if (wasNewest || tails !== account) return;
    for (const oldest of [...stored.keys()].slice(0, -CACHED_THREADS)) await remove(tails, oldest);
    await slice.write(slot, [...stored.keys()]);
  };

  const flush = (tails: AccountTails) => {
    tails.timer = null;
    for (const { id, tail } of tails.unwritten.values()) post(() => write(tails, id, tail));
    tails.unwritten.clear();
  };

  const read = async (slot: string, key: string) => {
    const found = await slice.readSub(slot, key).catch(() => null);
    if (found?.kind !== 'envelope' || found.envelope.schemaVersion !== sliceDescriptor(SLICE).schemaVersion)
      return null;
    const record = parseTailRecord(found.envelope.value);
    found.receipt.classify(record ? 'ok' : 'corrupt');
    return record;
  };

  const reset = () => {
    account?.timer?.dispose();
    account = null;
  };

  return {
    restore(slot) {
      if (slot === account?.slot) return;
      reset();
      if (slot === null) return;
      account = { slot, stored: new Map(), unwritten: new Map(), timer: null };
      post(async (tails) => {
        const { stored } = tails;
        const [keys, list] = await Promise.all([slice.listSubKeys(slot), slice.readOrAbsent(slot)]);
        const order =
          list.kind === 'envelope' && isStringArray(list.envelope.value) ? list.envelope.value : [];
        // Another window may have written one that the list lacks; it counts as old.
        for (const key of keys.toSorted((a, b) => order.indexOf(a) - order.indexOf(b))) stored.set(key, null);
        // Threads used to be kept like conversations.
        for (const key of keys) if (!threadOfKey(key)) await remove(tails, key);
      });
    },
    async seed(id) {
      const tails = account;
      if (!tails) return null;
      await queue.settled();
      const record = await read(tails.slot, transcriptReplicaKeyOf(id));
      if (!record?.entries.length || tails !== account || (record.sessionId ?? '') !== id.sessionId)
        return null;
      return id.sessionId !== '' && clock.now() - record.persistedAt > NAMED_SESSION_AGE_MS ? null : record;
    },
    keep(id, tail) {
      const tails = account;
      if (!tails) return;
      tails.unwritten.set(transcriptReplicaKeyOf(id), { id, tail });
      tails.timer ??= delay.arm(() => flush(tails));
    },
    forget(id) {
      const key = transcriptReplicaKeyOf(id);
      account?.unwritten.delete(key);
      post((tails) => remove(tails, key));
    },
    forgetAgents(agentIds) {
      const isMeant = (key: string) => agentIds.includes(threadOfKey(key)?.agentId ?? '');
      for (const key of account?.unwritten.keys() ?? []) if (isMeant(key)) account?.unwritten.delete(key);
      post(async (tails) => {
        for (const key of [...tails.stored.keys()].filter(isMeant)) await remove(tails, key);
      });
    },
    reset,
  };
}
