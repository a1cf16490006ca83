import { errorMessage } from '../foundation/errors/errorText.ts';
import type { DeadlinePolicy } from '../foundation/timing/deadline.ts';
import type { CrashReport } from '../contracts/coordinator/control.ts';

/** Logs a crash and reports it to the host, then ends the process in any case. */
export function installCoordinatorCrashReporter(deps: {
  output: { write(text: string): unknown };
  flushDeadline: DeadlinePolicy;
  reportProcessCrash(crash: CrashReport): Promise<void>;
  settleFault(): void;
}): (kind: CrashReport['kind'], thrown: unknown) => Promise<void> {
  const { output, flushDeadline, reportProcessCrash, settleFault } = deps;
  return async (kind, thrown) => {
    const error = thrown instanceof Error ? thrown : new Error(String(thrown));
    output.write(`node-agent-coordinator: ${kind}: ${error.stack ?? error.message}\n`);
    const { name: errorName, message, stack: errorStack = null } = error;
    try {
      await flushDeadline.run(() =>
        reportProcessCrash({ kind, errorName, errorMessage: message, errorStack }),
      );
    } catch (failure) {
      output.write(`node-agent-coordinator: crash report undelivered: ${errorMessage(failure)}\n`);
    }
    settleFault();
  };
}
