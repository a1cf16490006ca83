import { appendFileSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { choice, number, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcArray, rpcOptional, rpcRecord } from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';

const daemonReport = rpcVariants('kind', {
  crash: { origin: text, release: text, errorName: text, stackLines: rpcArray(text) },
  /** A stretch in which the backend couldn't tell this computer of requests. */
  'watch-outage': {
    firstCause: text,
    lastCause: text,
    durationMs: number,
    attempts: number,
    dialMs: number,
    channelMissingMs: number,
    ends: rpcRecord(number),
    // A daemon of an earlier version doesn't tell these.
    outcome: rpcOptional(choice('answered', 'stopped')),
    startedBy: rpcOptional(choice('start', 'stream-end')),
    monotonicMs: rpcOptional(number),
    lastStreamMs: rpcOptional(number),
    longestDialMs: rpcOptional(number),
    tickLateMaxMs: rpcOptional(number),
    tickMonotonicLateMaxMs: rpcOptional(number),
    quietMaxMs: rpcOptional(number),
    quietPhase: rpcOptional(choice('dialing', 'waiting', 'channel-missing')),
  },
  metric: { name: choice('shell.output_decoding', 'shell.powershell_phase_ms'), value: number },
});

/** What the daemon has to tell of itself. It holds no command, no output and no message. */
export type DaemonReport = Checked<typeof daemonReport>;

/** It may be long before the host collects them. */
const MOST_BYTES = 64 * 1024;

/** Written before it returns, since the process may be about to end. Never throws. */
export function leaveDaemonReport(path: string, report: DaemonReport): void {
  attemptSync(() => {
    const size = attemptSync(() => statSync(path).size);
    if (!size.ok || size.value < MOST_BYTES)
      appendFileSync(path, `${JSON.stringify(report)}\n`, { mode: 0o600 });
  });
}

/** Gives each report once: the file goes before anybody hears of what it held. */
export function takeDaemonReports(path: string): DaemonReport[] {
  const taken = `${path}.taken`;
  const read = attemptSync(() => {
    renameSync(path, taken);
    const written = readFileSync(taken, 'utf8');
    rmSync(taken);
    return written.split('\n');
  });
  return (read.ok ? read.value : []).flatMap((line) => {
    const checked = daemonReport.check(parseJsonOrUndefined(line), []);
    return checked.ok ? [checked.value] : [];
  });
}
