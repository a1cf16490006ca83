import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import type { CallOptions } from '../../../../foundation/edge/portSession.ts';
import type { Clock } from '../../../../foundation/clock.ts';
import type { TailPage, TailRead } from '../../../../contracts/coordinator/tailPage.ts';
import { registryOver } from '../../testing/storedTexts.ts';
import { createTranscriptStore, type TranscriptStoreDeps } from '../transcriptStore.ts';

export const messageAt = (seq: number, content = `m${seq}`): TranscriptEntry => ({
  id: `e${seq}`,
  seq,
  kind: 'message',
  content,
  timestampMs: seq * 1000,
});

export const textsOf = (entries: readonly TranscriptEntry[]): string =>
  entries.map((entry) => (entry.kind === 'message' ? entry.content : entry.id)).join(' ');

/** A conversation at its source. Each change gives its event, for the test to deliver, repeat or lose. */
export function createConversation(agentId: string, length: number) {
  let entries = Array.from({ length }, (_, index) => messageAt(index + 1));
  let [epoch, sequence, newestSeq] = [1, length, length];
  const stamp = () => ({ replicaKey: `transcript:${agentId}`, epoch: `x${epoch}`, sequence });
  const event = (payload: object) => {
    sequence++;
    return { ...structuredClone(payload), ordered: stamp() };
  };
  return {
    entries: () => entries,
    event,
    append(fields: object = {}) {
      const entry = { ...messageAt(++newestSeq), ...fields };
      entries.push(entry);
      return event({ type: 'appended', entry });
    },
    update(seq: number, content: string) {
      const entry = messageAt(seq, content);
      const index = entries.findLastIndex((held) => held.seq === seq);
      entries[index] = entry;
      return event({ type: 'updated', entry });
    },
    remove(seq: number) {
      entries = entries.filter((held) => held.seq !== seq);
      return event({ type: 'removed', id: `e${seq}`, seq });
    },
    clear() {
      entries = [];
      const cleared = event({ type: 'cleared' });
      epoch++;
      return cleared;
    },
    restart() {
      epoch++;
    },
    page({ limit, beforeSeq = Infinity }: TailRead): TailPage {
      const older = entries.filter(({ seq = 0 }) => seq < beforeSeq);
      const page = older.slice(-limit).map((entry) => ({ ...entry }));
      const nextBeforeSeq = older.length > limit ? page[0]?.seq : undefined;
      return { entries: page, ordered: stamp(), ...(nextBeforeSeq !== undefined && { nextBeforeSeq }) };
    },
  };
}

export interface HeldRead extends CallOptions {
  read: TailRead;
  answer(page: TailPage): void;
  fail(error: Error): void;
}

/** A store whose reads wait until the test answers them. Stores that share `disk` are runs of one app. */
export function createTestTranscripts<TestClock extends Clock & { advance(ms: number): Promise<void> }>(
  clock: TestClock,
  disk = new Map<string, string>(),
  deps: Pick<TranscriptStoreDeps, 'offersThreads'> = {},
) {
  const reads: HeldRead[] = [];
  const ask = (read: TailRead, options?: CallOptions) =>
    new Promise<TailPage>((answer, fail) => reads.push({ read, ...options, answer, fail }));
  const registry = registryOver(disk);
  const store = createTranscriptStore({ source: { getAgentTranscriptTail: ask }, clock, registry, ...deps });
  void store.restore('ada');
  return {
    store,
    clock,
    reads,
    ask,
    /** Answers the reads in flight and those that follow from them. */
    async answerAll(conversation: Pick<ReturnType<typeof createConversation>, 'page'>) {
      await clock.advance(0);
      for (let held = reads.shift(); held; held = reads.shift()) {
        held.answer(conversation.page(held.read));
        await clock.advance(0);
      }
    },
  };
}
