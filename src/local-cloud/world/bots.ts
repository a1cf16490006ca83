import type { KindCount } from '../../foundation/model/previews/attachmentTexts.ts';
import { type Author, atRest, type Bot, type BotIdentity, freshState, newBot, previewOf } from './bot.ts';
import { Refused } from './refused.ts';

/** How long a chat counts as viewed after an app has last said so. */
export const PRESENCE_TTL_MS = 60_000;

export type RosterChange = 'created' | 'edited' | 'deleted';

export interface BotMessage {
  entryId: string;
  text: string;
  /** What a message without words holds. */
  files?: readonly KindCount[] | undefined;
  /** Who speaks, in a group chat. */
  author?: Author | undefined;
}

export interface Bots {
  all(): readonly Bot[];
  /** Adds a Bot that has a past. */
  add(bot: Bot): void;
  create(identity: BotIdentity): Bot;
  remove(id: string): void;
  find(id: string): Bot | undefined;
  /** Refuses the id of a Bot that isn't there. */
  require(id: string): Bot;
  /** Changes what the Bot does, or how it appears in the sidebar. */
  change(id: string, fields: Partial<Bot>): void;
  /** Changes who the Bot is, which the backend's list of Bots tells too. */
  edit(id: string, fields: Partial<Bot>): void;
  /** The Bot last opened in the box, which hears of no other. Empty once it is gone. */
  activeId(): string;
  noteOpened(id: string): void;
  /** The user looks at this Bot's chat on one of their computers, or no longer does. */
  noteViewed(id: string, isViewed: boolean, computerId: string): void;
  markRead(id: string): void;
  markUnread(id: string): void;
  /** The Bot wrote a message. What else changed with it goes out in the same change. */
  noteMessage(id: string, message: BotMessage, others?: Partial<Bot>): void;
  /** The same in a thread, which keeps its own mark of what is unread. */
  noteThreadMessage(id: string, taskId: string, message: BotMessage, others: Partial<Bot>): void;
}

export interface BotsRecord {
  bots: Bot[];
  activeId: string;
}

export function openBots(
  record: BotsRecord,
  deps: {
    now: () => number;
    changed: (bot: Bot) => void;
    rosterChanged: (bot: Bot, change: RosterChange) => void;
  },
): Bots {
  /** The chat that each computer shows. */
  const viewed = new Map<string, { id: string; untilMs: number }>();
  const viewedOn = (computerId: string) => {
    const view = viewed.get(computerId);
    return view && deps.now() < view.untilMs ? view.id : undefined;
  };
  const byId = new Map(record.bots.map((bot) => [bot.id, bot]));
  const find = (id: string) => byId.get(id);
  const add = (bot: Bot) => {
    record.bots.push(bot);
    byId.set(bot.id, bot);
    deps.changed(bot);
  };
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

  // A turn doesn't outlive the process that ran it, but its open card does. A saved Bot may be older than some fields.
  for (const bot of record.bots)
    Object.assign(bot, { ...freshState, ...bot, ...atRest, awaited: bot.awaited ?? null });

  return {
    all: () => record.bots,
    add,
    create(identity) {
      const bot = newBot(identity, deps.now());
      add(bot);
      deps.rosterChanged(bot, 'created');
      return bot;
    },
    remove(id) {
      const bot = find(id);
      if (!bot) return;
      record.bots = record.bots.filter((held) => held !== bot);
      byId.delete(id);
      deps.rosterChanged(bot, 'deleted');
    },
    find,
    require(id) {
      const bot = find(id);
      if (!bot) throw new Refused('not-found', `There is no Bot ${id}.`, 'agent/not-found');
      return bot;
    },
    change,
    edit(id, fields) {
      change(id, fields);
      const bot = find(id);
      if (bot) deps.rosterChanged(bot, 'edited');
    },
    activeId: () => find(record.activeId)?.id ?? '',
    noteOpened(id) {
      record.activeId = id;
      markRead(id);
    },
    noteViewed(id, isViewed, computerId) {
      const viewedId = viewedOn(computerId);
      if (!isViewed) {
        if (viewedId === id || id === '') viewed.delete(computerId);
        return;
      }
      // A window may still show a Bot of the previous account.
      if (!find(id)) return;
      const isNew = viewedId !== id;
      viewed.set(computerId, { id, untilMs: deps.now() + PRESENCE_TTL_MS });
      // The user is back at a chat that was open all along.
      if (isNew) markRead(id);
    },
    markRead,
    markUnread: (id) => change(id, { unreadCount: Math.max(1, find(id)?.unreadCount ?? 0) }),
    noteThreadMessage: (id, taskId, { entryId, text, files, author }, others) =>
      change(id, {
        ...others,
        lastMessageTaskId: taskId,
        lastMessageId: entryId,
        lastMessagePreview: previewOf(text, author),
        lastMessageFiles: files,
        lastActivityAtMs: deps.now(),
      }),
    noteMessage(id, { entryId, text, files, author }, others) {
      const now = deps.now();
      const isSeen = viewed.keys().some((computerId) => viewedOn(computerId) === id);
      change(id, {
        ...others,
        lastMessageTaskId: null,
        newestEntryId: entryId,
        lastMessageId: entryId,
        lastMessagePreview: previewOf(text, author),
        lastMessageFiles: files,
        lastActivityAtMs: now,
        ...(isSeen ? { lastViewedAtMs: now } : { unreadCount: (find(id)?.unreadCount ?? 0) + 1 }),
      });
    },
  };
}
