import { open } from 'node:fs/promises';
import { dirname } from 'node:path';
import { reportDesktopEdgeFailure } from '../../../../../foundation/errors/edgeFailures.ts';
import { isMissingPathError } from '../../../../../foundation/errors/errorCause.ts';
import type { CrashReporter } from '../../../../../main-core/crashReporter.ts';
import { withoutAbsent } from '../../../../../foundation/withoutAbsent.ts';
import { sanitizeLogTail } from '../../../../telemetry/sanitizeLogTail.ts';

/** What is known of an update that the Mac's own updater was to install, and didn't. */
export interface ShipItFacts {
  targetVersion: string;
  fromVersion: string;
  attempt?: number | undefined;
  quitForUpdate?: boolean | undefined;
  shipitJobPresent?: boolean | undefined;
  errorCode?: string | undefined;
  logStartOffset?: number | undefined;
}

export interface ShipItDiagnosticsOptions {
  crashReports: Pick<CrashReporter, 'captureMessage'>;
  log(line: string): void;
  logPath: string;
  executable: string;
  home: string;
}

const TAIL_LIMIT = 256 * 1024;
const LEG = 'shipit-diagnostics';

/** Sends what that updater's log says about it. Never fails. */
export async function captureShipItDiagnostics(
  { crashReports, log, logPath, executable, home }: ShipItDiagnosticsOptions,
  facts: ShipItFacts,
): Promise<void> {
  try {
    const tail = await readFileTail(logPath, facts.logStartOffset ?? 0, TAIL_LIMIT);
    if (!tail) return log(`${LEG}: skipped no-log`);
    const contents = dirname(dirname(executable));
    const sanitized = await sanitizeLogTail(tail.data, {
      home,
      paths: [
        { path: dirname(logPath), by: '<shipItDir>' },
        { path: contents, by: '<appContentsDir>' },
        { path: dirname(contents), by: '<appBundle>' },
      ],
    });
    const { attempt, quitForUpdate, shipitJobPresent } = facts;
    crashReports.captureMessage('tamb update apply stale_version (squirrel)', {
      level: 'warn',
      tags: withoutAbsent({
        error_code: facts.errorCode,
        target_version: facts.targetVersion,
        from_version: facts.fromVersion,
        attempt: attempt?.toString(),
        quit_for_update: quitForUpdate?.toString(),
        shipit_job_present: shipitJobPresent?.toString(),
        shipit_tail_bytes: String(sanitized.rawTailBytes),
        shipit_redactions: String(sanitized.redactionCount),
        shipit_tail_sha256: sanitized.rawTailSha256,
      }) as Record<string, string>,
      attachments: [
        {
          filename: 'ShipIt_stderr.sanitized.log',
          data: `log size: ${tail.fileBytes} bytes\n${sanitized.sanitizedText}`,
        },
      ],
    });
    log(`${LEG}: captured tail_bytes=${sanitized.rawTailBytes}`);
  } catch (error) {
    reportDesktopEdgeFailure('update', LEG, error);
  }
}

/** What was added to the file since it had the given size. Null when there is no file, or none that can be read. */
async function readFileTail(
  path: string,
  startOffset: number,
  limit: number,
): Promise<{ data: Buffer; fileBytes: number } | null> {
  try {
    await using file = await open(path);
    const { size } = await file.stat();
    // A file smaller than the offset has been begun anew.
    const start = startOffset > size ? 0 : Math.max(0, Math.trunc(startOffset));
    const from = Math.max(start, size - limit);
    const data = Buffer.alloc(size - from);
    const { bytesRead } = await file.read(data, 0, data.length, from);
    return { data: data.subarray(0, bytesRead), fileBytes: size };
  } catch (error) {
    if (!isMissingPathError(error)) reportDesktopEdgeFailure('update', LEG, error);
    return null;
  }
}
