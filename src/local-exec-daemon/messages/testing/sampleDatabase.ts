import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { APPLE_EPOCH_MS } from '../../archives/archivedValues.ts';
import { attributedArchive, propertyList } from '../../archives/testing/archiveWriter.ts';

const nanosecondsOfDay = (day: number) => BigInt(Date.UTC(2026, 0, day) - APPLE_EPOCH_MS) * 1_000_000n;

/** The tables and columns that are read, with a few days of January 2026 in two chats. */
export function writeSampleDatabase(folder: string): void {
  using sqlite = new DatabaseSync(join(folder, 'chat.db'));
  sqlite.exec(`
    PRAGMA synchronous = OFF; PRAGMA journal_mode = WAL;
    CREATE TABLE chat (guid, chat_identifier, display_name, service_name);
    CREATE TABLE handle (id);
    CREATE TABLE chat_handle_join (chat_id, handle_id);
    CREATE TABLE chat_message_join (chat_id, message_id, message_date);
    CREATE TABLE message (guid, date, handle_id, is_from_me, service, text, attributedBody, item_type, group_title,
      associated_message_type, associated_message_guid, message_summary_info);
    CREATE TABLE attachment (guid, filename, transfer_name, mime_type, total_bytes);
    CREATE TABLE message_attachment_join (message_id, attachment_id);
    INSERT INTO handle VALUES ('ada@example.test'), ('+442079460958');
    INSERT INTO chat VALUES ('ada', 'ada@example.test', '', 'iMessage'), ('club', 'chat1', 'Club', 'iMessage');
    INSERT INTO chat_handle_join VALUES (1, 1), (2, 2), (2, 1);
    INSERT INTO attachment VALUES ('photo', '~/Library/Messages/a.heic', 'Beach.HEIC', 'image/heic', 3);
    INSERT INTO message_attachment_join VALUES (2, 1);`);

  const mention = { __kIMMentionConfirmedMention: 'ada@example.test', __kIMMessagePartAttributeName: 0 };
  const messages = [
    [1, { guid: 'old', date: Number(nanosecondsOfDay(1) / 1_000_000_000n), text: 'Über lunch' }],
    [
      2,
      {
        guid: 'rich',
        attributedBody: attributedArchive(['\uFFFCLUNCH, ', {}], ['Ada', mention]),
        message_summary_info: propertyList({ ec: {} }),
      },
    ],
    [
      2,
      {
        guid: 'loved',
        associated_message_type: 2000,
        associated_message_guid: 'p:0/rich',
        text: 'Loved lunch',
      },
    ],
    [2, { guid: 'liked', associated_message_type: 2001, associated_message_guid: 'p:0/rich', is_from_me: 1 }],
    [
      2,
      { guid: 'unliked', associated_message_type: 3001, associated_message_guid: 'p:0/rich', is_from_me: 1 },
    ],
    [2, { guid: 'renamed', item_type: 2, group_title: 'Club' }],
    [2, { guid: 'damaged', attributedBody: attributedArchive(['Still here', {}]).subarray(0, -9) }],
  ] as const;
  for (const [index, [chat, columns]] of messages.entries()) {
    const row = { date: nanosecondsOfDay(index + 1), handle_id: chat, ...columns };
    const values = Object.values(row);
    sqlite
      .prepare(`INSERT INTO message (${Object.keys(row).join()}) VALUES (${values.map(() => '?').join()})`)
      .run(...values);
    sqlite.prepare('INSERT INTO chat_message_join VALUES (?, ?, ?)').run(chat, index + 1, row.date);
  }
}
