import type { DatabaseSync } from 'node:sqlite';
import { lazy } from '../../foundation/lazy.ts';
import { APPLE_EPOCH_MS } from '../archives/archivedValues.ts';
import { ATTACHMENTS_SQL, attachmentOf } from './attachments.ts';
import { dateIn, STANDS_ALONE_SQL, secondsSql, textIn } from './columns.ts';
import { readItems } from './items.ts';

const appleSecondsOf = (instant: string) => (Date.parse(instant) - APPLE_EPOCH_MS) / 1000;

/** The latest first. */
function readChats(sqlite: DatabaseSync) {
  const participants = Map.groupBy(
    sqlite
      .prepare(
        'SELECT j.chat_id, h.id FROM chat_handle_join j JOIN handle h ON h.ROWID = j.handle_id ORDER BY j.ROWID',
      )
      .all(),
    (row) => row.chat_id,
  );
  const rows = sqlite.prepare(
    `SELECT c.ROWID AS id, c.guid, c.chat_identifier, c.display_name, c.service_name, latest.seconds FROM chat c
     LEFT JOIN (SELECT chat_id, MAX(${secondsSql('message_date')}) AS seconds FROM chat_message_join GROUP BY chat_id) latest
       ON latest.chat_id = c.ROWID
     ORDER BY latest.seconds DESC, c.ROWID`,
  );
  return rows.all().map((row) => ({
    id: Number(row.id),
    guid: String(row.guid),
    identifier: textIn(row.chat_identifier),
    displayName: textIn(row.display_name),
    service: textIn(row.service_name),
    handles: participants.get(row.id)?.flatMap(({ id }) => textIn(id) ?? []) ?? [],
    lastDate: dateIn(row.seconds),
  }));
}

/** Queries on Apple's Messages database. Values from outside are bound, never written into SQL. */
export function createMessagesDatabase(sqlite: DatabaseSync) {
  const chats = lazy(() => readChats(sqlite));
  return {
    findChats: ({ displayName, handle }: { displayName?: string; handle?: string }) =>
      chats().filter(
        (chat) =>
          (displayName === undefined || displayName === (chat.displayName ?? '')) &&
          (handle === undefined || chat.handles.includes(handle) || handle === chat.identifier),
      ),

    items: (chatGuid: string, before?: string) => readItems(sqlite, { chatGuid, before }),

    search(wanted: string, before?: string) {
      const needle = wanted.toLowerCase();
      // SQLite knows the case of ASCII letters only, and reads a blob's bytes in the database's encoding.
      const canNarrow =
        /^[ -~]+$/.test(needle) && sqlite.prepare('PRAGMA encoding').get()?.encoding === 'UTF-8';
      return readItems(sqlite, {
        before,
        rawNeedle: canNarrow ? needle : undefined,
        keepsText: (text) => text.toLowerCase().includes(needle),
      });
    },

    activity({ since, until }: { since: string; until?: string }) {
      const seconds = secondsSql('m.date');
      const counts = sqlite.prepare(
        `SELECT c.guid, COUNT(*) AS count FROM message m
         JOIN chat_message_join j ON j.message_id = m.ROWID JOIN chat c ON c.ROWID = j.chat_id
         WHERE ${STANDS_ALONE_SQL} AND COALESCE(m.item_type, 0) = 0
           AND ${seconds} >= :since AND (:until IS NULL OR ${seconds} < :until)
         GROUP BY c.guid ORDER BY MAX(${seconds}) DESC`,
      );
      const byGuid = new Map(chats().map((chat) => [chat.guid, chat]));
      return counts
        .all({ since: appleSecondsOf(since), until: until ? appleSecondsOf(until) : null })
        .map((row) => {
          const chatGuid = String(row.guid);
          const { handles = [], displayName } = byGuid.get(chatGuid) ?? {};
          return { chatGuid, count: Number(row.count), handles, displayName };
        });
    },

    attachment(messageGuid: string, attachmentGuid: string) {
      const row = sqlite
        .prepare(`${ATTACHMENTS_SQL} WHERE m.guid = ? AND a.guid = ?`)
        .get(messageGuid, attachmentGuid);
      return row && attachmentOf(row);
    },
  };
}
export type MessagesDatabase = ReturnType<typeof createMessagesDatabase>;
