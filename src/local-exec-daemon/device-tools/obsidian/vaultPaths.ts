// Paths are made of a real root and of segments that can't lead out of it, and are opened without following any link.
import { constants } from 'node:fs';
import type { FileHandle } from 'node:fs/promises';
import { join, posix } from 'node:path';
import { findSystemErrno } from '../../../foundation/errors/errorCause.ts';
import { ConfinementError } from '../../files/confine.ts';
import { openWithoutLinks } from '../../files/openConfined.ts';

const NOTE_EXTENSION = '.md';
const MAX_TITLE_BYTES = 200;

/** Its text may go to the Bot: it holds no path of this computer. */
export class VaultError extends Error {
  override readonly name = 'VaultError';
}

const unsafePath = () =>
  new VaultError('That path is hidden, is a link or leaves the vault, and was refused.');
const notANote = () => new VaultError('No note in the vault has that id.');

export const isNoteName = (name: string): boolean => name.toLowerCase().endsWith(NOTE_EXTENSION);

/** Hidden names are refused too: a vault keeps its settings and plug-ins under them. */
export function safeSegments(path: string): string[] {
  const segments = path.split('/').filter(Boolean);
  if (segments.some((segment) => /^\.|[\\:\p{Cc}]/u.test(segment))) throw unsafePath();
  return segments;
}

export function noteNamesOf(id: string): { id: string; title: string; folder: string } {
  const { dir, base } = posix.parse(id);
  return { id, title: base.slice(0, -NOTE_EXTENSION.length), folder: dir };
}

export function checkedNoteId(id: string): string {
  const checked = safeSegments(id).join('/');
  if (!isNoteName(checked)) throw notANote();
  return checked;
}

export function newNoteId(folder: string, title: string): string {
  const plain = title.replace(/[\\/:*?"<>|#^[\]\p{Cc}\s]+/gu, ' ');
  const { read } = new TextEncoder().encodeInto(plain, new Uint8Array(MAX_TITLE_BYTES));
  const name = plain.slice(0, read).replace(/^[. ]+|[. ]+$/g, '');
  if (name === '') throw new VaultError('A new note needs a title.');
  return [...safeSegments(folder), `${name}${NOTE_EXTENSION}`].join('/');
}

export async function openNote(
  realRoot: string,
  id: string,
  flags: number = constants.O_RDONLY,
): Promise<FileHandle> {
  const note = await openWithoutLinks(join(realRoot, id), flags).catch((error: unknown) => {
    const errno = findSystemErrno(error);
    if (error instanceof ConfinementError || errno === 'ELOOP' || errno === 'EISDIR') throw unsafePath();
    if (errno === 'EEXIST') throw new VaultError('A note with that title already exists in that folder.');
    throw errno === 'ENOENT' || errno === 'ENOTDIR' ? notANote() : error;
  });
  if ((await note.stat()).isFile()) return note;
  await note.close();
  throw unsafePath();
}
