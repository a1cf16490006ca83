import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { HOUR_MS, MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { cardMessageOf } from '../../cards/cardMessage.ts';
import { showcase } from '../../cards/showcase.ts';
import type { Reaction } from '../../feedback/reactions.ts';
import type { PictureAddress } from '../../pictures/pictures.ts';
import type { CloudAccount, Identity } from '../accounts.ts';
import { STARTING_THREADS } from '../../tasks/everydayWork.ts';
import { authorOf, type BotIdentity, newBot, previewOf } from '../bot.ts';
import { type NewEntry, partOf } from '../transcript.ts';
import { fillHistory } from './history.ts';
import { startingItemsOf } from './startingIds.ts';

/** A Bot with a past. The members of a group chat come before it in the list. */
export interface StartingBot extends BotIdentity {
  /** Oldest first. */
  talk: readonly Line[];
  /** How many rows come before the conversation. */
  history?: number;
  unreadCount?: number;
  /** What it waits for the user to do. */
  awaits?: string;
}

export interface Line {
  from: 'user' | 'bot';
  /** In a group chat, the id of the Bot that speaks. */
  member?: string;
  text: string;
  minutesAgo: number;
  reactions?: Reaction[];
  /** Picture below the Bot's text: a file of this folder. */
  picture?: { name: string; alt: string; width: number; height: number };
  /** A card below the Bot's text, as `card <kind> <variant>` would have shown it then. */
  card?: { kind: keyof typeof showcase; variant?: string };
  /** A message that asks something of the user, and follows a Bot's text. */
  request?: (user: Identity) => Record<string, unknown>;
}

/** When an account is set up, and where the pictures on its cards are found. */
export interface SetupMoment {
  nowMs: number;
  picture: PictureAddress;
}

export function addStartingBot(
  account: CloudAccount,
  starting: StartingBot,
  { nowMs, picture }: SetupMoment,
): void {
  const { talk, history = 0, unreadCount = 0, awaits, ...identity } = starting;
  const transcript = account.transcript(identity.id);
  const timeOf = (line: Line | undefined) => nowMs - (line?.minutesAgo ?? 0) * MINUTE_MS;
  const authorFor = (line: Line | undefined) =>
    line?.member ? authorOf(account.bots.require(line.member)) : undefined;
  const imageOf = (file: NonNullable<Line['picture']>) => {
    const bytes = readFileSync(join(import.meta.dirname, file.name));
    return { ...file, url: account.files.put({ agentId: identity.id, name: file.name, bytes }) };
  };
  const cardOf = (line: Line, { kind, variant = '' }: NonNullable<Line['card']>) =>
    cardMessageOf([showcase[kind]({ picture, variant, nowMs: timeOf(line) })], line.text);
  fillHistory(transcript, { rows: history, untilMs: timeOf(talk[0]), isVaried: true });
  const inThreads = startingItemsOf(account, identity.id, STARTING_THREADS)
    .flatMap(({ id: taskId, hoursAgo, asked, answered }): (NewEntry & { timestampMs: number })[] => {
      const shared = { taskId, timestampMs: nowMs - hoursAgo * HOUR_MS };
      return [
        { kind: 'message', role: 'user', content: asked, ...shared },
        { kind: 'send-message', message: { type: 'text', content: answered }, ...shared },
      ];
    })
    .sort((one, other) => one.timestampMs - other.timestampMs);
  const addThreadsBefore = (timestampMs: number) => {
    while (inThreads[0] && inThreads[0].timestampMs < timestampMs) transcript.append(inThreads.shift()!);
  };
  const said = talk.map((line) => {
    addThreadsBefore(timeOf(line));
    const shared = { timestampMs: timeOf(line), reactions: line.reactions };
    if (line.from === 'user')
      return transcript.append({ kind: 'message', role: 'user', content: line.text, ...shared });
    const entry = transcript.append({
      kind: 'send-message',
      message: {
        type: 'text',
        content: line.text,
        ...(line.picture && { images: [imageOf(line.picture)] }),
        ...(line.card && cardOf(line, line.card)),
      },
      author: authorFor(line),
      ...shared,
    });
    if (line.request)
      transcript.append({
        kind: 'send-message',
        message: line.request(account.identity),
        timestampMs: timeOf(line),
      });
    return entry;
  });

  addThreadsBefore(nowMs);
  const { rows } = transcript.record;
  const newest = partOf(transcript, undefined).record.rows.at(-1)?.entry;
  const message = talk.findLastIndex(({ from }) => from === 'bot');
  const lastActivityAtMs = newest?.timestampMs ?? nowMs;
  account.bots.add({
    ...newBot(identity, rows[0]?.entry.timestampMs ?? nowMs),
    updatedAtMs: lastActivityAtMs,
    lastActivityAtMs,
    lastViewedAtMs:
      unreadCount > 0 ? (said.at(-unreadCount)?.timestampMs ?? said[0]?.timestampMs ?? nowMs) - 1 : nowMs,
    unreadCount,
    newestEntryId: rows.at(-1)?.entry.id ?? null,
    lastMessageId: said[message]?.id ?? null,
    lastMessagePreview: previewOf(talk[message]?.text ?? '', authorFor(talk[message])),
    awaited: awaits ? { entryId: newest?.id ?? '', reason: awaits, sinceMs: lastActivityAtMs } : null,
  });
}
