import { raceWithAbort } from '../../foundation/timing/abort.ts';
import { watchForHangs } from './hangWatch.ts';
import { startProcessUsage } from './process-usage/startProcessUsage.ts';
import type { ReliabilityDeps } from './reliabilityArea.ts';
import { mayReportWithoutAccount, sendIfAllowed } from './reportConsent.ts';
import { createTelemetryUploadClient } from './uploadSink.ts';

/** Sends the record of this run, and measures hangs and process usage. */
export async function startReliability(deps: ReliabilityDeps): Promise<{ finish(): Promise<void> }> {
  const { core } = deps;
  const { report } = core.reliability;
  const { maxRowAgeMs, submitRows } = createTelemetryUploadClient(deps.access);
  const usage = startProcessUsage({ ...deps, report });
  const stop = new AbortController();
  watchForHangs({ ...core, report }, stop.signal);
  const record = await core.runRecord;
  record?.sendTo({
    maxRowAgeMs,
    submitRows: (rows, signal) =>
      sendIfAllowed(
        // A locked keyring can delay this for a long time.
        raceWithAbort('skev-submit-rows', signal, () => mayReportWithoutAccount(deps)),
        () => submitRows(rows, signal),
      ),
  });
  return {
    async finish() {
      usage.stop();
      stop.abort();
    },
  };
}
