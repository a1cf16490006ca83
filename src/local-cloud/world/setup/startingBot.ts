import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import type { Reaction } from '../../feedback/reactions.ts';
import { drawScenery, type Scene } from '../../scripted-bot/sample-files/scenery.ts';
import type { CloudAccount } from '../accounts.ts';
import { authorOf, type BotIdentity, newBot, previewOf } from '../bot.ts';
import { fillHistory } from './history.ts';

/** A Bot with a past. The members of a group chat come before it. */
export interface StartingBot extends BotIdentity {
  /** Oldest first. */
  talk: readonly Line[];
  /** So many rows come before the talk. */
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
  /** Below a Bot's text. */
  picture?: Scene & { name: string; alt: string };
}

export function addStartingBot(account: CloudAccount, starting: StartingBot, nowMs: number): void {
  const { talk, history = 0, unreadCount = 0, awaits, ...identity } = starting;
  const transcript = account.transcript(identity.id);
  const timeOf = (line: Line | undefined) => nowMs - (line?.minutesAgo ?? 0) * MINUTE_MS;
  const authorFor = (line: Line | undefined) =>
    line?.member ? authorOf(account.bots.require(line.member)) : undefined;
  const imageOf = ({ name, alt, ...scene }: NonNullable<Line['picture']>) => {
    const url = account.files.put({ agentId: identity.id, name, bytes: Buffer.from(drawScenery(scene)) });
    return { url, name, alt, width: scene.width, height: scene.height };
  };
  fillHistory(transcript, { rows: history, untilMs: timeOf(talk[0]), isVaried: true });
  const said = talk.map((line) => {
    const shared = { timestampMs: timeOf(line), reactions: line.reactions };
    return line.from === 'user'
      ? transcript.append({ kind: 'message', role: 'user', content: line.text, ...shared })
      : transcript.append({
          kind: 'send-message',
          message: {
            type: 'text',
            content: line.text,
            ...(line.picture && { images: [imageOf(line.picture)] }),
          },
          author: authorFor(line),
          ...shared,
        });
  });

  const { rows } = transcript.record;
  const newest = rows.at(-1)?.entry;
  const message = talk.findLastIndex(({ from }) => from === 'bot');
  const lastActivityAtMs = newest?.timestampMs ?? nowMs;
  account.bots.add({
    ...newBot(identity, rows[0]?.entry.timestampMs ?? nowMs),
    updatedAtMs: lastActivityAtMs,
    lastActivityAtMs,
    lastViewedAtMs:
      unreadCount > 0 ? (said.at(-unreadCount)?.timestampMs ?? said[0]?.timestampMs ?? nowMs) - 1 : nowMs,
    unreadCount,
    newestEntryId: newest?.id ?? null,
    lastMessageId: said[message]?.id ?? null,
    lastMessagePreview: previewOf(talk[message]?.text ?? '', authorFor(talk[message])),
    awaited: awaits ? { entryId: newest?.id ?? '', reason: awaits, sinceMs: lastActivityAtMs } : null,
  });
}
