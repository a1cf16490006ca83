import { createHash } from 'node:crypto';
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { writeFileAtomicSync } from '../../foundation/durable/atomicWrite.ts';
import { findSystemErrno } from '../../foundation/errors/errorCause.ts';
import { parseLocalToolApproval, readListFile } from '../../foundation/local-tools/approvals.ts';
import { localToolConsentPaths } from '../../foundation/local-tools/consentFiles.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';

const MAX_RETIRED_IDS = 2000;
const KEEP_STARTS_MS = 7 * DAY_MS;

/** Which consent is gone: retired, or used by something that has started. It outlives the daemon. */
export interface ConsentLedger {
  retire(approvalId: string): void;
  isRetired(approvalId: string): boolean;
  /** True only for the first caller, even among several daemons. Throws when the start can't be noted. */
  noteStart(key: string): boolean;
  forgetStart(key: string): void;
  pruneStarts(): Promise<void>;
}

export function openConsentLedger(userData: string): ConsentLedger {
  const { approvalsPath, retirementsPath, startsFolder } = localToolConsentPaths(userData);
  /** Approvals that stay retired for this process, even if they can't be saved. */
  const unsaved = new Set<string>();
  const markOf = (key: string) => join(startsFolder, createHash('sha256').update(key).digest('hex'));

  const readRetired = (): unknown[] => {
    const retired = attemptSync(() => readListFile(retirementsPath, 'retiredIds'));
    if (retired.ok) return retired.value;
    // A damaged list may have held any approval, so all of them count as retired.
    const recorded = attemptSync(() => readListFile(approvalsPath, 'approvals'));
    return (recorded.ok ? recorded.value : []).flatMap((record) => parseLocalToolApproval(record)?.id ?? []);
  };

  return {
    retire(approvalId) {
      unsaved.add(approvalId);
      const retiredIds = [...new Set([...readRetired(), ...unsaved])].slice(-MAX_RETIRED_IDS);
      writeFileAtomicSync(retirementsPath, JSON.stringify({ retiredIds }), { mode: 0o600 });
      unsaved.clear();
    },
    isRetired: (approvalId) => unsaved.has(approvalId) || readRetired().includes(approvalId),
    noteStart(key) {
      mkdirSync(startsFolder, { recursive: true, mode: 0o700 });
      const made = attemptSync(() => writeFileSync(markOf(key), '', { flag: 'wx', mode: 0o600 }));
      if (!made.ok && findSystemErrno(made.error) !== 'EEXIST') throw made.error;
      return made.ok;
    },
    forgetStart: (key) => rmSync(markOf(key), { force: true }),
    async pruneStarts() {
      for (const name of await readdir(startsFolder)) {
        const mark = join(startsFolder, name);
        if (Date.now() - (await stat(mark)).mtimeMs > KEEP_STARTS_MS) await rm(mark);
      }
    },
  };
}
