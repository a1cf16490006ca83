import { readFile, realpath, rm, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, parse } from 'node:path';
import type { MacMessagesHelperClient } from '../../foundation/mac-helper/messagesClient.ts';
import { realLocationOf } from '../files/confine.ts';
import { type Row, textIn } from './columns.ts';
import { touchesUsersMessages } from './usersFolder.ts';

export const ATTACHMENTS_SQL = `SELECT a.guid, a.filename, a.transfer_name, a.mime_type, a.total_bytes FROM attachment a
  JOIN message_attachment_join j ON j.attachment_id = a.ROWID JOIN message m ON m.ROWID = j.message_id`;

export function attachmentOf(row: Row) {
  const path = textIn(row.filename)?.replace(/^~(?=\/)/, homedir);
  const name = textIn(row.transfer_name) ?? path;
  return {
    guid: String(row.guid),
    path,
    name: name && basename(name),
    mime: textIn(row.mime_type),
    bytes: Number(row.total_bytes),
  };
}

const isJpegName = (path: string) => /\.jpe?g$/i.test(path);

/** The helper turns pictures that few programs read into JPEG while it copies them. */
export async function fetchAttachment(
  helper: MacMessagesHelperClient,
  attachment: ReturnType<typeof attachmentOf> | undefined,
  maxFileBytes: number,
) {
  if (!attachment?.path) throw new Error('attachment_not_found');
  if (attachment.bytes > maxFileBytes) throw new Error('attachment_too_large');
  const copy = await realpath((await helper.copyAttachment(attachment.path)).path);
  try {
    if ((await stat(copy)).size > maxFileBytes) throw new Error('attachment_too_large');
    const name = attachment.name || basename(copy);
    const isConverted = isJpegName(copy) && !isJpegName(attachment.path);
    return {
      filename: isConverted ? `${parse(name).name}.jpg` : name,
      mime: isConverted ? 'image/jpeg' : (attachment.mime ?? 'application/octet-stream'),
      bytesBase64: await readFile(copy, 'base64'),
    };
  } finally {
    const original = await realLocationOf(attachment.path).catch(() => attachment.path);
    if (copy !== original && !(await touchesUsersMessages(copy))) await rm(copy, { force: true });
  }
}
