import { constants } from 'node:fs';
import { nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { checkedNoteId, newNoteId, noteNamesOf, openNote, VaultError } from './vaultPaths.ts';

const { O_APPEND, O_CREAT, O_EXCL, O_RDWR, O_WRONLY } = constants;

export const writeInput = rpcObject({
  id: rpcOptional(nonEmptyText),
  currentTitle: rpcOptional(text),
  title: rpcOptional(text),
  folder: rpcOptional(text),
  body: text,
});

/** Only ever adds: no note is overwritten or cut. */
export async function createOrAppendNote(
  realRoot: string,
  { id, currentTitle, title = '', folder = '', body }: Checked<typeof writeInput>,
): Promise<object> {
  if (!id) {
    const note = noteNamesOf(newNoteId(folder, title));
    await using file = await openNote(realRoot, note.id, O_WRONLY | O_CREAT | O_EXCL);
    await file.writeFile(body);
    return { action: 'created', note };
  }
  const note = noteNamesOf(checkedNoteId(id));
  if (note.title !== currentTitle)
    throw new VaultError("That note's title is not currentTitle, so nothing changed.");
  await using file = await openNote(realRoot, note.id, O_RDWR | O_APPEND);
  const { size } = await file.stat();
  const isAtLineStart =
    size === 0 || (await file.read(Buffer.alloc(1), 0, 1, size - 1)).buffer.toString() === '\n';
  await file.appendFile(isAtLineStart ? body : `\n${body}`);
  return { action: 'appended', note };
}
