import type { TranscriptRecord } from './transcript.ts';

type Keep = <T extends object>(name: string, initial: () => T) => T;

/** Threads used to have transcripts of their own. This moves them into their conversations. */
export function joinThreads(records: TranscriptRecord[], keep: Keep): void {
  const addressOf = ({ sessionId }: { sessionId: string }) => {
    const [, parentId = '', taskId] = /^(?:(.*)\/)?task:([^/]+)$/.exec(sessionId) ?? [];
    return taskId === undefined ? undefined : { parentId, taskId };
  };
  const threads = records.filter(addressOf);
  if (threads.length === 0) return;
  for (const thread of threads) records.splice(records.indexOf(thread), 1);
  for (const conversation of records) {
    const { agentId, sessionId } = conversation;
    const own = threads.filter(
      (thread) => thread.agentId === agentId && addressOf(thread)?.parentId === sessionId,
    );
    const byTask = new Map(own.map((thread) => [addressOf(thread)?.taskId ?? '', thread]));
    if (own.length > 0) join(conversation, byTask, keep);
  }
  for (const shelf of ['voice calls', 'phone calls'])
    for (const call of keep<{ sessionId: string }[]>(shelf, () => []))
      call.sessionId = addressOf(call)?.parentId ?? call.sessionId;
}

function join(conversation: TranscriptRecord, threads: ReadonlyMap<string, TranscriptRecord>, keep: Keep) {
  const ofThreads = [...threads].flatMap(([taskId, { rows }]) =>
    rows.map(({ entry }) => ({ ...entry, taskId })),
  );
  const entries = [...conversation.rows.map(({ entry }) => entry), ...ofThreads].sort(
    (one, other) => one.timestampMs - other.timestampMs,
  );
  const placeOf = new Map(entries.map(({ id }, at) => [id, at + 1]));
  const marks = keep<{ id: string; readSeq: number }[]>(`threads of ${conversation.agentId}`, () => []);
  for (const mark of marks) {
    const lastRead = threads.get(mark.id)?.rows.findLast(({ entry }) => entry.seq <= mark.readSeq);
    mark.readSeq = placeOf.get(lastRead?.entry.id ?? '') ?? 0;
  }
  Object.assign(conversation, {
    rows: entries.map((entry, at) => ({ entry: { ...entry, seq: at + 1 }, version: at + 1 })),
    removed: [],
    lastSeq: entries.length,
    version: Math.max(conversation.version, entries.length) + 1,
    // Makes readers read it anew.
    generation: conversation.generation + 1,
  } satisfies Partial<TranscriptRecord>);
}
