import type { DatabaseSync } from 'node:sqlite';
import { lazy } from '../../foundation/lazy.ts';
import { ATTACHMENTS_SQL, attachmentOf } from './attachments.ts';
import { dateIn, type Row, STANDS_ALONE_SQL, secondsSql, textIn } from './columns.ts';
import { type MessageBody, readMessageBody, readRevisions } from './messageBody.ts';

/** Tapbacks by `associated_message_type`, counted from 2000. The same types counted from 3000 take one away. */
const TAPBACKS = ['love', 'like', 'dislike', 'laugh', 'emphasize', 'question', 'emoji', 'sticker'];
const EVENTS = new Map([
  [1, 'participants-changed'],
  [2, 'renamed'],
  [3, 'group-changed'],
]);

interface Author {
  isFromMe: boolean;
  /** Address of the other side, also for what the user wrote. */
  handle: string | undefined;
}
type Tapback = Author & { type: string };

export type Item = Author & { guid: string; chatGuid: string; date: string | undefined } & (
    | { kind: 'event'; event: string; title: string | undefined }
    | ({
        kind: 'message';
        service: string | undefined;
        body: MessageBody;
        tapbacks: Tapback[];
        attachments: { guid: string; name: string | undefined; mime: string | undefined; bytes: number }[];
      } & ReturnType<typeof readRevisions>)
  );

const authorOf = (row: Row): Author => ({ isFromMe: row.is_from_me === 1, handle: textIn(row.handle) });

/** Tapbacks by the guid of their message. Only each person's last tapback on a part of it counts. */
function readTapbacks(sqlite: DatabaseSync): Map<string, Map<string, Tapback>> {
  const rows = sqlite.prepare(
    `SELECT m.associated_message_guid AS target, m.associated_message_type AS type, m.is_from_me, h.id AS handle
     FROM message m LEFT JOIN handle h ON h.ROWID = m.handle_id WHERE NOT (${STANDS_ALONE_SQL}) ORDER BY m.date, m.ROWID`,
  );
  const byMessage = new Map<string, Map<string, Tapback>>();
  for (const row of rows.iterate()) {
    const target = String(row.target);
    const guid = target.replace(/^(p:\d+\/|bp:)/, '');
    const tapbacks = byMessage.get(guid) ?? new Map<string, Tapback>();
    byMessage.set(guid, tapbacks);
    const author = authorOf(row);
    const key = JSON.stringify([target, author.isFromMe || author.handle]);
    const type = Number(row.type);
    if (type >= 3000) tapbacks.delete(key);
    else tapbacks.set(key, { ...author, type: TAPBACKS[type - 2000] ?? 'other' });
  }
  return byMessage;
}

interface ItemFilter {
  chatGuid?: string;
  before: string | undefined;
  /** Lower case. Lets SQLite pass over rows whose bytes don't hold it. */
  rawNeedle?: string | undefined;
  /** Picks messages by their text. With it, only messages are given. */
  keepsText?(text: string): boolean;
}

const ITEMS_SQL = `
  SELECT m.ROWID AS id, m.guid, c.guid AS chat_guid, h.id AS handle, m.is_from_me, m.service, m.text, m.attributedBody,
    m.item_type, m.group_title, m.message_summary_info, ${secondsSql('m.date')} AS seconds
  FROM message m JOIN chat_message_join j ON j.message_id = m.ROWID JOIN chat c ON c.ROWID = j.chat_id
  LEFT JOIN handle h ON h.ROWID = m.handle_id
  WHERE ${STANDS_ALONE_SQL} AND (:chat IS NULL OR c.guid = :chat)
    AND (:before IS NULL OR (m.date, m.ROWID) < (SELECT date, ROWID FROM message WHERE guid = :before))
    AND (:needle IS NULL OR instr(lower(m.text), :needle) OR instr(lower(CAST(m.attributedBody AS TEXT)), :needle))
  ORDER BY m.date DESC, m.ROWID DESC`;

/** The latest first, each decoded when it is asked for. */
export function* readItems(
  sqlite: DatabaseSync,
  { chatGuid, before, rawNeedle, keepsText }: ItemFilter,
): Generator<Item> {
  if (before && !sqlite.prepare('SELECT 1 FROM message WHERE guid = ?').get(before))
    throw new Error('paging_position_not_found');
  const tapbacks = lazy(() => readTapbacks(sqlite));
  const attachments = sqlite.prepare(`${ATTACHMENTS_SQL} WHERE m.ROWID = ?`);
  const bound = { chat: chatGuid ?? null, before: before ?? null, needle: rawNeedle ?? null };

  for (const row of sqlite.prepare(ITEMS_SQL).iterate(bound)) {
    const guid = String(row.guid);
    const common = { guid, chatGuid: String(row.chat_guid), date: dateIn(row.seconds), ...authorOf(row) };
    if (row.item_type) {
      const event = EVENTS.get(Number(row.item_type)) ?? 'other';
      if (!keepsText) yield { kind: 'event', ...common, event, title: textIn(row.group_title) };
      continue;
    }
    const body = readMessageBody(row.attributedBody, textIn(row.text));
    if (keepsText && !keepsText(body.text)) continue;
    yield {
      kind: 'message',
      ...common,
      service: textIn(row.service),
      body,
      ...readRevisions(row.message_summary_info),
      tapbacks: [...(tapbacks().get(guid)?.values() ?? [])],
      attachments: attachments
        .all(Number(row.id))
        .map(attachmentOf)
        .map(({ path: _path, ...shown }) => shown),
    };
  }
}
