import { createHash } from 'node:crypto';
import { readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissingPathError } from '../errors/errorCause.ts';
import { errorLogTag } from '../errors/errorText.ts';
import { parseJsonOrUndefined } from '../validate/json.ts';
import { isUnknownRecord } from '../validate/records.ts';
import { writeFileAtomic } from './atomicWrite.ts';

/** The choice is all the consent that the vault's tools need, so it holds only for the account that made it. */
export interface VaultOwner {
  folder: string;
  accountScope: string;
}

const configPathOf = ({ folder, accountScope }: VaultOwner) =>
  join(folder, `obsidian-vault-${createHash('sha256').update(accountScope).digest('hex').slice(0, 32)}.json`);

/** The folder of notes that the user has chosen, if it is still there. */
export async function readObsidianVaultPath(
  owner: VaultOwner,
  log?: (line: string) => void,
): Promise<string | null> {
  const failed = (cause: string) => {
    log?.(`obsidian vault config read failed: ${cause}`);
    return null;
  };
  try {
    const config: unknown = JSON.parse(await readFile(configPathOf(owner), 'utf8'));
    if (!isUnknownRecord(config) || typeof config.path !== 'string') return failed('invalid schema');
    if (config.isWithheld === true) return null;
    return (await stat(config.path)).isDirectory() ? config.path : null;
  } catch (error) {
    return isMissingPathError(error) ? null : failed(errorLogTag(error));
  }
}

export const writeObsidianVaultPath = (owner: VaultOwner, path: string | null): Promise<void> =>
  path === null
    ? rm(configPathOf(owner), { force: true })
    : writeFileAtomic(configPathOf(owner), JSON.stringify({ path }), { mode: 0o600 });

/** Keeps the choice, but out of the Bots' reach while the account doesn't have the feature. */
export async function withholdObsidianVault(owner: VaultOwner, isWithheld: boolean): Promise<void> {
  const text = await readFile(configPathOf(owner), 'utf8').catch(() => '{}');
  const config = parseJsonOrUndefined(text);
  if (!isUnknownRecord(config) || typeof config.path !== 'string') return;
  if ((config.isWithheld === true) === isWithheld) return;
  await writeFileAtomic(configPathOf(owner), JSON.stringify({ path: config.path, isWithheld }), {
    mode: 0o600,
  });
}
