import type { EntryOfKind, SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { CloudAgentArtifact } from '../../../contracts/coordinator/cloudAgents.ts';
import type { OutlineRow } from '../../../contracts/coordinator/methods/transcripts.ts';
import { entryTextOf } from '../rows/entryTraits.ts';

type Wake = NonNullable<EntryOfKind<'send-message'>['cloudAgentWake']>;

export interface ExchangePeer {
  id: string;
  name: string;
  kind: string;
}

const personNamed = (name: string) => ({ kind: 'user', id: `submitter:${name}`, name });

const sameText = (one: string | null, other: string) => one?.trim() === other.trim();

/**
 * What the Bot and a coding run have said to each other, with what the run did besides. `base` are the messages that
 * the Bot's own conversation holds; `turns` come from the run's.
 */
export function buildAgentExchangeRows(
  base: readonly SendMessageEntry[],
  peer: ExchangePeer,
  turns: readonly OutlineRow[],
  { onlySent = false } = {},
): SendMessageEntry[] {
  const rowOf = (turn: OutlineRow, author: SendMessageEntry['author']): SendMessageEntry => ({
    kind: 'send-message',
    id: `run:${turn.id}`,
    author,
    message: { type: 'text', content: turn.text },
  });
  const answered = new Set(turns.filter(({ kind }) => kind === 'sent').map(({ turn }) => turn));
  // What the run has sent to the Bot stands in both conversations.
  const sentTexts = new Set(turns.filter(({ kind }) => kind === 'sent').map(({ text }) => text.trim()));
  const isOfRun = (entry: SendMessageEntry) =>
    entry.author?.id === peer.id && sentTexts.has(entryTextOf(entry)?.trim() ?? '');
  const [received, left] = [base.filter(isOfRun), base.filter((entry) => !isOfRun(entry))];
  const bot = base.find(({ author }) => author?.id !== peer.id)?.author;

  const rows: SendMessageEntry[] = [];
  let wake: { turn: number; facts: Wake } | null = null;
  for (const turn of turns) {
    if (turn.kind === 'wake') {
      wake = { turn: turn.turn, facts: turn.wake ?? { source: 'unknown' } };
      continue;
    }
    if (turn.kind === 'human') {
      const match = left.findIndex(
        (entry) => entry.author?.id !== peer.id && sameText(entryTextOf(entry), turn.text),
      );
      if (match < 0) rows.push(rowOf(turn, turn.submitter ? personNamed(turn.submitter) : bot));
      else rows.push(...left.splice(0, match + 1));
      continue;
    }
    if (turn.kind !== 'sent' && (onlySent || answered.has(turn.turn))) continue;
    // Only the Bot's own conversation has times, and the files that were sent along.
    const at = received.findIndex((entry) => turn.kind === 'sent' && sameText(entryTextOf(entry), turn.text));
    const [arrived] = at < 0 ? [] : received.splice(at, 1);
    const row = { ...rowOf(turn, peer), ...(arrived && { message: arrived.message }) };
    const cloudAgentWake = wake?.turn === turn.turn && { ...wake.facts, atMs: arrived?.timestampMs };
    rows.push(cloudAgentWake ? { ...row, cloudAgentWake } : row);
    wake = null;
  }
  return [...rows, ...left];
}

/** Each file goes under the newest message of its author that names it. */
export function attachCloudAgentArtifacts(
  entries: readonly SendMessageEntry[],
  authorId: string,
  artifacts: readonly CloudAgentArtifact[],
): readonly SendMessageEntry[] {
  let left = artifacts;
  if (left.length === 0) return entries;
  return entries
    .toReversed()
    .map((entry) => {
      const text = entry.author?.id === authorId ? entryTextOf(entry) : null;
      if (!text || left.length === 0) return entry;
      const named = left.filter(({ path }) => text.includes(path));
      left = left.filter((artifact) => !named.includes(artifact));
      return named.length > 0 ? { ...entry, cloudAgentArtifacts: named } : entry;
    })
    .toReversed();
}
