import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { OnePasswordAccount, VaultMoveItem } from '../../../contracts/host/onePassword.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { ONE_PASSWORD_REFUSED } from '../../../contracts/host/onePassword.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

/** 1Password asks the user to unlock it first. */
const TIMEOUT_MS = 2 * MINUTE_MS;
const PROBE_MS = 3000;

const textIn = (record: Record<string, unknown>, name: string) =>
  typeof record[name] === 'string' ? record[name] : '';
const recordsIn = (json: string): Record<string, unknown>[] => {
  const value: unknown = JSON.parse(json);
  return (Array.isArray(value) ? value : [value]).filter(isUnknownRecord);
};

/** It writes "[ERROR] 2026/03/01 10:00:00 reason". The command, which may name things of the user's, is left out. */
function refusalOf(error: unknown): EdgeCallFailure {
  const { stderr } = isUnknownRecord(error) ? error : {};
  const reason = typeof stderr === 'string' ? stderr.trim().split('\n').at(-1) : undefined;
  const detail = reason?.replace(/^\[ERROR\]\s*[\d/]*\s*[\d:]*\s*/, '') || '1Password didn’t answer.';
  return new EdgeCallFailure({ code: ONE_PASSWORD_REFUSED, detail });
}

/** The user's own command-line program of 1Password. It speaks for them only after they have unlocked it. */
export function createLocalProgram(env: NodeJS.ProcessEnv, program = 'op') {
  const ask = async (args: readonly string[], timeout = TIMEOUT_MS): Promise<string> => {
    try {
      return (await promisify(execFile)(program, args, { env, timeout, windowsHide: true })).stdout;
    } catch (error) {
      throw refusalOf(error);
    }
  };
  const inAccount = (accountUuid: string) => ['--account', accountUuid, '--format', 'json'];

  return {
    /** The accounts that the program knows; none where it isn't installed. */
    async accounts(): Promise<OnePasswordAccount[]> {
      const listed = await ask(['account', 'list', '--format', 'json'], PROBE_MS).catch(() => '[]');
      return recordsIn(listed || '[]').flatMap((account) => {
        const accountUuid = textIn(account, 'account_uuid');
        if (accountUuid === '') return [];
        return [{ accountUuid, accountEmail: textIn(account, 'email'), accountUrl: textIn(account, 'url') }];
      });
    },
    /** The id of the vault with this name, which is made if there is none. */
    async vaultNamed(name: string, accountUuid: string): Promise<string> {
      const listed = await ask(['vault', 'list', ...inAccount(accountUuid)]);
      const found = recordsIn(listed).find((vault) => textIn(vault, 'name') === name);
      const [vault] = found
        ? [found]
        : recordsIn(await ask(['vault', 'create', name, ...inAccount(accountUuid)]));
      return vault ? textIn(vault, 'id') : '';
    },
    /** A token that can read this vault and nothing else. */
    async createToken(of: { accountUuid: string; vaultId: string; lastsSeconds: number }): Promise<string> {
      const lasting = of.lastsSeconds > 0 ? ['--expires-in', `${of.lastsSeconds}s`] : [];
      const access = ['--vault', `${of.vaultId}:read_items`, '--account', of.accountUuid];
      return (await ask(['service-account', 'create', 'Orvo Bot', ...access, ...lasting, '--raw'])).trim();
    },
    async items(of: { accountUuid: string; vaultId: string }): Promise<VaultMoveItem[]> {
      const listed = await ask(['item', 'list', '--vault', of.vaultId, ...inAccount(of.accountUuid)]);
      return recordsIn(listed || '[]').map((item) => ({
        itemId: textIn(item, 'id'),
        title: textIn(item, 'title'),
      }));
    },
    async moveItem(itemId: string, of: { accountUuid: string; from: string; to: string }): Promise<void> {
      const places = ['--current-vault', of.from, '--destination-vault', of.to];
      await ask(['item', 'move', itemId, ...places, ...inAccount(of.accountUuid)]);
    },
  };
}

export type LocalProgram = ReturnType<typeof createLocalProgram>;
