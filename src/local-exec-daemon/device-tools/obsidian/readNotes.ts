import { lstat, readdir } from 'node:fs/promises';
import { join, posix } from 'node:path';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { foldText } from '../../../foundation/searchWords.ts';
import { nonEmptyText, number, text } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { log } from '../../exec/log.ts';
import { limitOf } from '../toolInput.ts';
import { checkedNoteId, isNoteName, noteNamesOf, openNote, safeSegments, VaultError } from './vaultPaths.ts';

const BODY_BYTES = 64 * 1024;
const PREVIEW_BYTES = 240;

export const readInput = rpcObject({
  id: rpcOptional(nonEmptyText),
  folder: rpcOptional(text),
  query: rpcOptional(text),
  limit: rpcOptional(number),
});

function skipped(error: unknown): undefined {
  log.warn(`obsidian vault entry skipped: ${errorLogTag(error)}`);
}

async function readBeginning(realRoot: string, id: string, maxBytes: number) {
  await using note = await openNote(realRoot, id);
  const { size, mtime } = await note.stat();
  const { buffer, bytesRead } = await note.read(Buffer.alloc(Math.min(size, maxBytes)));
  const bodyTruncated = size > bytesRead;
  // With `stream`, the decoder holds back a character that was cut in two.
  const body = new TextDecoder().decode(buffer.subarray(0, bytesRead), { stream: bodyTruncated });
  return { ...noteNamesOf(id), modifiedAt: mtime.toISOString(), body, bodyTruncated };
}

/** Links are neither files nor folders here, so the walk stays in the vault. */
async function* collectVaultNotes(
  realRoot: string,
  folder = '',
): AsyncGenerator<{ id: string; modifiedMs: number }> {
  const entries = await readdir(join(realRoot, folder), { withFileTypes: true }).catch((error: unknown) => {
    if (folder === '') throw new VaultError("The vault's folder can't be read.");
    skipped(error);
  });
  for (const entry of entries ?? []) {
    if (entry.name.startsWith('.')) continue;
    const id = posix.join(folder, entry.name);
    if (entry.isDirectory()) yield* collectVaultNotes(realRoot, id);
    const stats = entry.isFile() && isNoteName(id) && (await lstat(join(realRoot, id)).catch(skipped));
    if (stats) yield { id, modifiedMs: stats.mtimeMs };
  }
}

const searchable = (words: string) => foldText(words).replace(/\s+/g, ' ').trim();

export async function readOrSearchNotes(
  realRoot: string,
  input: Checked<typeof readInput>,
  signal: AbortSignal,
): Promise<object> {
  if (input.id) return { note: await readBeginning(realRoot, checkedNoteId(input.id), BODY_BYTES) };
  const folder = input.folder === undefined ? undefined : safeSegments(input.folder).join('/');
  const query = searchable(input.query ?? '');
  const limit = limitOf(input.limit, 20, 100);
  const candidates = (await Array.fromAsync(collectVaultNotes(realRoot)))
    .filter(({ id }) => folder === undefined || noteNamesOf(id).folder === folder)
    .sort((a, b) => b.modifiedMs - a.modifiedMs || a.id.localeCompare(b.id));

  const summaryIfMatching = async (id: string) => {
    const matches =
      searchable(noteNamesOf(id).title).includes(query) ||
      searchable((await readBeginning(realRoot, id, BODY_BYTES)).body).includes(query);
    if (!matches) return undefined;
    const { modifiedAt, body: preview } = await readBeginning(realRoot, id, PREVIEW_BYTES);
    return { ...noteNamesOf(id), modifiedAt, preview };
  };
  const notes: object[] = [];
  for (const { id } of candidates) {
    signal.throwIfAborted();
    const summary = await summaryIfMatching(id).catch(skipped);
    if (summary && notes.length === limit) return { notes, truncated: true };
    if (summary) notes.push(summary);
  }
  return { notes, truncated: false };
}
