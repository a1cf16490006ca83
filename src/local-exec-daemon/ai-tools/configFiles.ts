import { constants, type Dirent } from 'node:fs';
import { open, readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { type HistoryEntry, itemOf, type SetupItem } from './setup.ts';

const MAX_CONFIG_BYTES = 32 * 1024 * 1024;
const MAX_HISTORY_BYTES = 1024 * 1024;
const MAX_HISTORY_ENTRIES = 200;
const MAX_PROMPT_LENGTH = 2000;

export const exists = (path: string): Promise<boolean> => stat(path).then(Boolean, () => false);

/** The folder's entries, sorted by name. Empty when it can't be read. */
export const listFolder = async (folder: string): Promise<Dirent[]> =>
  (await readdir(folder, { withFileTypes: true }).catch(() => [])).sort((a, b) => (a.name < b.name ? -1 : 1));

/** The end of a file. Empty when it is missing or isn't a regular file. */
export async function readTail(path: string, maxBytes = MAX_CONFIG_BYTES): Promise<string> {
  try {
    await using file = await open(path, constants.O_RDONLY | constants.O_NONBLOCK);
    const { size } = await file.stat();
    const length = Math.min(size, maxBytes);
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, size - length);
    return buffer.toString('utf8', 0, bytesRead);
  } catch {
    return '';
  }
}

export const recordOf = (value: unknown): Record<string, unknown> => (isUnknownRecord(value) ? value : {});

export const readJsonRecord = async (path: string) => recordOf(parseJsonOrUndefined(await readTail(path)));

/** The latest prompts, oldest first. */
export async function readHistory(
  path: string,
  { textField, timeField, timeUnitMs }: { textField: string; timeField: string; timeUnitMs: number },
): Promise<HistoryEntry[]> {
  const lines = (await readTail(path, MAX_HISTORY_BYTES)).split('\n');
  const entries = lines.flatMap((line) => {
    const { [textField]: text, [timeField]: time } = recordOf(parseJsonOrUndefined(line));
    if (typeof text !== 'string' || text.trim() === '') return [];
    return {
      text: text.slice(0, MAX_PROMPT_LENGTH),
      ...(typeof time === 'number' && { atMs: Math.floor(time * timeUnitMs) }),
    };
  });
  return entries.slice(-MAX_HISTORY_ENTRIES);
}

/** A skill is a folder with a `SKILL.md`. */
export async function listSkills(folder: string): Promise<SetupItem[]> {
  const skills: SetupItem[] = [];
  for (const { name } of await listFolder(folder))
    if (await exists(join(folder, name, 'SKILL.md'))) skills.push(itemOf('skill', name));
  return skills;
}

/** A command is a Markdown file; its folders are part of its name. */
export async function listCommands(folder: string, depth: number, prefix = ''): Promise<SetupItem[]> {
  const commands: SetupItem[] = [];
  for (const entry of await listFolder(folder)) {
    if (!entry.isDirectory()) {
      if (entry.name.endsWith('.md'))
        commands.push(itemOf('command', prefix + entry.name.slice(0, -'.md'.length)));
    } else if (depth > 1)
      commands.push(...(await listCommands(join(folder, entry.name), depth - 1, `${prefix}${entry.name}:`)));
  }
  return commands;
}
