import type { AvatarShape } from '../../foundation/model/bots/avatarShapes.ts';
import type { TurnOutcome } from '../../contracts/host/backendWire.ts';

export interface Settlement {
  turnId: string;
  outcome: TurnOutcome;
  settledAtMs: number;
  /** Of the prompt that began the turn. */
  clientNonce: string;
}

/** What a Bot waits for the user to do. */
export interface Awaited {
  entryId: string;
  reason: string;
  sinceMs: number;
}

export interface Bot {
  id: string;
  name: string;
  description: string;
  title: string;
  avatarShape: AvatarShape;
  avatarColor: string;
  /** Box Bots speak through the gateway; server Bots through the backend. */
  runsOn: 'box' | 'server';
  createdAtMs: number;
  updatedAtMs: number;
  isRunning: boolean;
  isComposing: boolean;
  awaited: Awaited | null;
  lastSettlement: Settlement | null;
  unreadCount: number;
  lastViewedAtMs: number;
  lastActivityAtMs: number;
  newestEntryId: string | null;
  lastMessageId: string | null;
  lastMessagePreview: string;
  notifiesOnUpdates: boolean;
  isHidden: boolean;
}

export type BotIdentity = Pick<Bot, 'id' | 'name' | 'description' | 'avatarShape' | 'avatarColor' | 'runsOn'>;

export interface Bots {
  all(): readonly Bot[];
  add(bot: Bot): void;
  find(id: string): Bot | undefined;
  change(id: string, fields: Partial<Bot>): void;
  /** The Bot last opened, or nothing when that can't be told. */
  activeId(): string;
  /** The user looks at this Bot's chat, or no longer does. */
  noteViewed(id: string, isViewed: boolean): void;
  markRead(id: string): void;
  markUnread(id: string): void;
  /** The Bot wrote a message. What else changed with it goes out in the same change. */
  noteMessage(id: string, message: { entryId: string; text: string }, others?: Partial<Bot>): void;
}

export interface BotsRecord {
  bots: Bot[];
  activeId: string;
}

export function openBots(record: BotsRecord, deps: { now: () => number; changed: (bot: Bot) => void }): Bots {
  let viewedId = '';
  const find = (id: string) => record.bots.find((bot) => bot.id === id);
  const change = (id: string, fields: Partial<Bot>) => {
    const bot = find(id);
    if (!bot) return;
    Object.assign(bot, fields, { updatedAtMs: Math.max(deps.now(), bot.updatedAtMs + 1) });
    deps.changed(bot);
  };
  const markRead = (id: string) => {
    const bot = find(id);
    // A repeated mark would wake every listener for nothing.
    if (!bot || (bot.unreadCount === 0 && bot.lastViewedAtMs >= bot.lastActivityAtMs)) return;
    change(id, { unreadCount: 0, lastViewedAtMs: Math.max(deps.now(), bot.lastActivityAtMs) });
  };

  // A turn doesn't outlive the process that ran it.
  for (const bot of record.bots) Object.assign(bot, { isRunning: false, isComposing: false, awaited: null });

  return {
    all: () => record.bots,
    add(bot) {
      record.bots.push(bot);
      deps.changed(bot);
    },
    find,
    change,
    activeId: () => find(record.activeId)?.id ?? '',
    noteViewed(id, isViewed) {
      if (!isViewed) {
        if (viewedId === id || id === '') viewedId = '';
        return;
      }
      viewedId = id;
      record.activeId = id;
    },
    markRead(id) {
      // Opening a server Bot shows only as this mark; to name the Bot opened before it would steal the selection.
      if (record.activeId !== id) record.activeId = '';
      markRead(id);
    },
    markUnread: (id) => change(id, { unreadCount: Math.max(1, find(id)?.unreadCount ?? 0) }),
    noteMessage(id, { entryId, text }, others) {
      const now = deps.now();
      const isSeen = viewedId === id;
      change(id, {
        ...others,
        newestEntryId: entryId,
        lastMessageId: entryId,
        lastMessagePreview: previewOf(text),
        lastActivityAtMs: now,
        ...(isSeen ? { lastViewedAtMs: now } : { unreadCount: (find(id)?.unreadCount ?? 0) + 1 }),
      });
    },
  };
}

/** The first paragraph. */
export const previewOf = (text: string) =>
  text
    .trim()
    .replace(/\n\s*\n.*/s, '')
    .replace(/\s+/g, ' ')
    .slice(0, 140);

const freshState = {
  title: '',
  isRunning: false,
  isComposing: false,
  awaited: null,
  lastSettlement: null,
  unreadCount: 0,
  newestEntryId: null,
  lastMessageId: null,
  lastMessagePreview: '',
  notifiesOnUpdates: true,
  isHidden: false,
} satisfies Partial<Bot>;

export function newBot(identity: BotIdentity, nowMs: number): Bot {
  return {
    ...freshState,
    ...identity,
    createdAtMs: nowMs,
    updatedAtMs: nowMs,
    lastViewedAtMs: nowMs,
    lastActivityAtMs: nowMs,
  };
}
