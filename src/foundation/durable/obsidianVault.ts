import { readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissingPathError } from '../errors/errorCause.ts';
import { errorLogTag } from '../errors/errorText.ts';
import { isUnknownRecord } from '../validate/records.ts';
import { writeFileAtomic } from './atomicWrite.ts';

const configPathOf = (folder: string) => join(folder, 'obsidian-vault.json');

/** The folder of notes that the user has chosen, while it is one. */
export async function readObsidianVaultPath(
  folder: string,
  log?: (line: string) => void,
): Promise<string | null> {
  const failed = (cause: string) => {
    log?.(`obsidian vault config read failed: ${cause}`);
    return null;
  };
  try {
    const config: unknown = JSON.parse(await readFile(configPathOf(folder), 'utf8'));
    if (!isUnknownRecord(config) || typeof config.path !== 'string') return failed('invalid schema');
    return (await stat(config.path)).isDirectory() ? config.path : null;
  } catch (error) {
    return isMissingPathError(error) ? null : failed(errorLogTag(error));
  }
}

export const writeObsidianVaultPath = (folder: string, path: string | null): Promise<void> =>
  path === null
    ? rm(configPathOf(folder), { force: true })
    : writeFileAtomic(configPathOf(folder), JSON.stringify({ path }), { mode: 0o600 });
