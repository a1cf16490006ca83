import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export interface FamilyMember {
  id: number;
  command: string;
}

export const makeDataFolder = () => mkdtempSync(join(tmpdir(), 'tamb-data-'));

/** Ends every process whose environment or command names the folder, and removes the folder. */
export function removeDataFolder(dataFolder: string): void {
  crash(dataFolder, /^/);
  rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
}

/** All processes whose environment or command names this data folder. */
export function familyOf(dataFolder: string): FamilyMember[] {
  return readdirSync('/proc').flatMap((id) => {
    if (!/^\d+$/.test(id)) return [];
    try {
      // The browser overwrites the environment of some processes, but their command still names the folder.
      const [settings, command] = ['environ', 'cmdline'].map((file) =>
        readFileSync(`/proc/${id}/${file}`, 'utf8'),
      );
      return `${settings}${command}`.includes(dataFolder) ? [{ id: Number(id), command: command! }] : [];
    } catch {
      // The process has just ended.
      return [];
    }
  });
}

/** Kills those of the family whose command matches. */
export function crash(dataFolder: string, which: RegExp): void {
  for (const { id, command } of familyOf(dataFolder)) {
    try {
      if (which.test(command)) process.kill(id, 'SIGKILL');
    } catch {
      // The process ended first.
    }
  }
}
