import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { DISCOVERY_FILE } from './discoveryRecord.ts';

/** The files by which host, coordinator and daemon know of each other. All lie in the data root. */
export const localExecStatePaths = (folder: string) => ({
  /** How the daemon reaches the box; sealed. */
  connectionPath: join(folder, 'local-exec-daemon-connection.json'),
  /** Written by the running daemon. */
  discoveryPath: join(folder, DISCOVERY_FILE),
  /** The sealed credential of the account for which the daemon acts. */
  credentialPath: join(folder, 'local-exec-daemon-credential.json'),
  logPath: join(folder, 'local-exec-daemon.log'),
  /** File that the daemon's supervisor writes again and again. While it is fresh, the supervisor lives. */
  supervisorHeartbeatPath: join(folder, 'local-exec-supervisor.json'),
  /** Keeps the daemon alive while the app is replaced. */
  updateLeasePath: join(folder, 'local-exec-update-lease.json'),
  /** Exists from the moment an account leaves until the next one's supervisor starts. */
  accountRetireMarkerPath: join(folder, 'local-exec-account-retire.json'),
  accountGenerationPath: join(folder, 'local-exec-account-generation.json'),
  backendReturnPath: join(folder, 'local-exec-backend-return.json'),
  /** Used by daemons alone: each leaves it to its successor. */
  takenRequestsPath: join(folder, 'local-exec-taken-requests.json'),
  /** What the daemon has to tell of itself, until the host comes for it. */
  reportsPath: join(folder, 'local-exec-daemon-reports.jsonl'),
});
export type LocalExecStatePaths = ReturnType<typeof localExecStatePaths>;

/** Undefined for a file that is missing or can't be read. */
export function readStateFile(path: string, open = (stored: string): string | null => stored): unknown {
  const stored = attemptSync(() => readFileSync(path, 'utf8'));
  return stored.ok ? parseJsonOrUndefined(open(stored.value) ?? '') : undefined;
}

/** A supervisor writes its heartbeat and a daemon its record this often. */
export const HEARTBEAT_MS = 10_000;
/** After this long a silence, a supervisor or daemon counts as gone. */
export const SUPERVISED_WINDOW_MS = 3 * HEARTBEAT_MS;
