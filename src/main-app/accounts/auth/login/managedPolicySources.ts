import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { userInfo } from 'node:os';
import { promisify } from 'node:util';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';

/** What reading a policy needs from the operating system. */
export interface PolicySystem {
  platform: string;
  userName(): string;
  exists(path: string): boolean;
  /** Answers with what the program prints, and fails when the program fails. */
  run(program: string, args: readonly string[]): Promise<string>;
}

type PolicyValues = Readonly<Record<string, unknown>>;

const PREFERENCE_DOMAINS = ['com.orvo-bot.desktop'];
const REGISTRY_KEYS = ['HKLM\\SOFTWARE\\Policies\\OrvoBot', 'HKCU\\SOFTWARE\\Policies\\OrvoBot'];
const TIMEOUT_MS = 10_000;

export const policySystem: PolicySystem = {
  platform: process.platform,
  userName: () => userInfo().username,
  exists: existsSync,
  run: async (program, args) =>
    (await promisify(execFile)(program, args, { timeout: TIMEOUT_MS, windowsHide: true })).stdout,
};

/** Every place where an administrator may have set a policy, the most specific first. */
export async function* readPolicySources(system: PolicySystem): AsyncGenerator<PolicyValues> {
  const { run, exists, platform } = system;
  if (platform === 'darwin') {
    const userName = attemptSync(system.userName);
    const folders = ['/Library/Managed Preferences'];
    if (userName.ok) folders.unshift(`${folders[0]}/${userName.value}`);
    for (const path of PREFERENCE_DOMAINS.flatMap((domain) =>
      folders.map((folder) => `${folder}/${domain}.plist`),
    )) {
      if (!exists(path)) continue;
      const text = await run('plutil', ['-convert', 'json', '-o', '-', path]).catch(() => '');
      const values = parseJsonOrUndefined(text);
      if (isUnknownRecord(values)) yield values;
    }
  }
  if (platform === 'win32')
    for (const key of REGISTRY_KEYS) {
      const text = await run('reg.exe', ['query', key]).catch(() => null);
      if (text !== null) yield parseRegistryValues(text);
    }
}

function parseRegistryValues(text: string): PolicyValues {
  const values = text.split(/\r?\n/).flatMap((line) => {
    const [, name = '', type, data = ''] = /^ {4}(\S+)\s+(REG_[A-Z\d_]+)(?:\s+(.*))?$/i.exec(line) ?? [];
    if (!type) return [];
    return [[name, type.toUpperCase() === 'REG_DWORD' ? Number.parseInt(data, 16) : data.trim()] as const];
  });
  return Object.fromEntries(values);
}
