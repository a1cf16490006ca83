import type { CloudAccount } from '../accounts.ts';
import { type BotIdentity, newBot, previewOf } from '../bots.ts';

/** A Bot with a past. */
export interface StartingBot extends BotIdentity {
  /** Oldest first. */
  talk: readonly Line[];
  unreadCount?: number;
  /** What it waits for the user to do. */
  awaits?: string;
}

export interface Line {
  from: 'user' | 'bot';
  text: string;
  minutesAgo: number;
}

const MINUTE_MS = 60_000;

export function addStartingBot(account: CloudAccount, starting: StartingBot, nowMs: number): void {
  const { talk, unreadCount = 0, awaits, ...identity } = starting;
  const transcript = account.transcript(identity.id);
  const entries = talk.map(({ from, text, minutesAgo }) => {
    const timestampMs = nowMs - minutesAgo * MINUTE_MS;
    return from === 'user'
      ? transcript.append({ kind: 'message', role: 'user', content: text, timestampMs })
      : transcript.append({ kind: 'send-message', message: { type: 'text', content: text }, timestampMs });
  });
  const newest = entries.at(-1);
  const message = talk.findLastIndex(({ from }) => from === 'bot');
  const lastActivityAtMs = newest?.timestampMs ?? nowMs;
  account.bots.add({
    ...newBot(identity, entries[0]?.timestampMs ?? nowMs),
    updatedAtMs: lastActivityAtMs,
    lastActivityAtMs,
    lastViewedAtMs: unreadCount > 0 ? lastActivityAtMs - 1 : nowMs,
    unreadCount,
    newestEntryId: newest?.id ?? null,
    lastMessageId: entries[message]?.id ?? null,
    lastMessagePreview: previewOf(talk[message]?.text ?? ''),
    awaited: awaits ? { entryId: newest?.id ?? '', reason: awaits, sinceMs: lastActivityAtMs } : null,
  });
}
