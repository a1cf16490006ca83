import { readFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { uptime } from 'node:os';
import { type Client, closeSession, makeSession } from '@sentry/core';
import { writeFileAtomic } from '../../foundation/durable/atomicWrite.ts';
import { number, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject } from '../../foundation/validate/rpcValidator.ts';

const record = rpcObject({ sid: text, started: number, release: text });
type SessionRecord = Checked<typeof record>;

export interface RunningSession {
  end(): Promise<void>;
}

/**
 * Tells the service of each run of the app, from which it learns how many end badly. The record lies on disk while
 * the app runs: a start that finds one follows a run that was cut off.
 */
export async function beginSession({
  path,
  client,
  release,
  onCutOff,
}: {
  path: string;
  client: Client;
  release: string;
  /** Called once if the last run was cut off, however this one ends. */
  onCutOff(): void;
}): Promise<RunningSession> {
  const last = readRecord(path);
  const session = makeSession({ release });
  await writeFileAtomic(path, JSON.stringify({ sid: session.sid, started: session.started, release }), {
    mode: 0o600,
  });
  if (last) {
    const cutOff = makeSession({ ...last, init: false, errors: 1 });
    // A restart of the computer ends every run.
    const hasRestarted = last.started < Date.now() / 1000 - uptime();
    closeSession(cutOff, hasRestarted ? 'abnormal' : 'crashed');
    client.captureSession(cutOff);
    if (!hasRestarted) onCutOff();
  }
  client.captureSession(session);
  return {
    async end() {
      closeSession(session);
      client.captureSession(session);
      await rm(path, { force: true });
    },
  };
}

function readRecord(path: string): SessionRecord | null {
  try {
    const checked = record.check(JSON.parse(readFileSync(path, 'utf8')), []);
    return checked.ok ? checked.value : null;
  } catch {
    return null;
  }
}
