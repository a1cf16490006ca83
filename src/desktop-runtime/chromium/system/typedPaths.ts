import { lstat, mkdir, stat } from 'node:fs/promises';
import { isAbsolute, join } from 'node:path';
import type { Question } from '../../contract/system.ts';
import type { Ask } from './question.ts';

/** On a desktop without a file dialog, the user types names and paths. */
type Dialog = Pick<Question, 'over' | 'title'>;

const CONFIRM = 1;
const buttons = (confirm: string) => ({
  buttons: ['Cancel', confirm],
  cancelButton: 0,
  defaultButton: CONFIRM,
});
const nothing = () => null;

/** The target is always directly in the folder, and is an existing file only if the user agrees to replace it. */
export async function askForTarget(
  ask: Ask,
  dialog: Dialog,
  folder: string,
  name: string,
): Promise<string | null> {
  const where = `The file is saved in ${folder}.`;
  let detail = where;
  for (let text = name; ; ) {
    const answer = await ask({ ...dialog, message: 'Name of the file', detail, text, ...buttons('Save') });
    if (answer.button !== CONFIRM) return null;
    text = answer.text.trim();
    const path = join(folder, text);
    const present = await lstat(path).catch(nothing);
    if (!isFileName(text)) detail = `Enter a name without slashes. ${where}`;
    else if (present && !present.isFile()) detail = `That name is taken. ${where}`;
    else if (!present || (await mayReplace(ask, dialog, text))) {
      await mkdir(folder, { recursive: true });
      return path;
    }
  }
}

export async function askForFolder(ask: Ask, dialog: Dialog, start: string): Promise<string | null> {
  let detail = 'Enter the folder’s whole path.';
  for (let text = start; ; ) {
    const answer = await ask({ ...dialog, message: 'Folder', detail, text, ...buttons('Choose') });
    if (answer.button !== CONFIRM) return null;
    text = answer.text.trim();
    if (isAbsolute(text) && (await stat(text).catch(nothing))?.isDirectory()) return text;
    detail = 'There is no such folder. Enter its whole path.';
  }
}

const isFileName = (text: string) => !['', '.', '..'].includes(text) && !/[/\p{Cc}]/u.test(text);

async function mayReplace(ask: Ask, dialog: Dialog, name: string): Promise<boolean> {
  const { button } = await ask({
    ...dialog,
    message: `Replace “${name}”?`,
    detail: 'A file of this name exists already.',
    ...buttons('Replace'),
    defaultButton: 0,
  });
  return button === CONFIRM;
}
