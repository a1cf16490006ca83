import type { ParsedDurableFile } from '../../../foundation/durable/durableFile.ts';
import { openReportedFile } from '../../../foundation/durable/reportedFile.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

const VERSION = 1;
const MOST_STATES = 20;

function parseStates(text: string): ParsedDurableFile<string[]> {
  const stored: unknown = JSON.parse(text);
  if (!isUnknownRecord(stored)) throw new TypeError('1Password OAuth state file is not an object');
  if (stored.v !== VERSION)
    return { kind: 'unsupported-version', version: typeof stored.v === 'number' ? stored.v : 0 };
  if (!Array.isArray(stored.states)) throw new TypeError('1Password OAuth state file has no state list');
  return { kind: 'ok', value: stored.states.filter((state) => typeof state === 'string') };
}

/**
 * The logins at 1Password that went to the user's browser and haven't come back, oldest first. They outlive a restart.
 * If the file fails, only that is lost: no login fails because of it.
 */
export function createOnePasswordOAuthStateFile(path: string) {
  const { file } = openReportedFile(path, { area: 'onepassword', parse: parseStates });
  let known: Set<string> | null = null;

  const states = (): Set<string> => {
    if (known) return known;
    const read = file.read();
    // What was damaged has been kept as a copy.
    if (read.kind === 'damaged' && read.damage.copyPath !== null) file.discard();
    known = new Set(read.kind === 'ok' ? read.value : []);
    return known;
  };
  const write = () => {
    try {
      file.write(JSON.stringify({ v: VERSION, states: [...states()] }));
    } catch (error) {
      reportDesktopEdgeFailure('onepassword', 'write', error);
    }
  };
  return {
    add(state: string) {
      const all = states();
      all.add(state);
      for (const oldest of [...all].slice(0, Math.max(0, all.size - MOST_STATES))) all.delete(oldest);
      write();
    },
    /** Takes the state out, and tells whether it was there. */
    take(state: string): boolean {
      const wasThere = states().delete(state);
      if (wasThere) write();
      return wasThere;
    },
  };
}

export type OnePasswordOAuthStateFile = ReturnType<typeof createOnePasswordOAuthStateFile>;
