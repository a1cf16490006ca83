import type { pageFailureReport } from '../../contracts/host/telemetry/reports/conversations.ts';
import type { Reported } from '../../contracts/host/telemetry/reportShape.ts';
import { errorClassName } from '../../foundation/errors/errorText.ts';
import type { CrashReporter } from '../../main-core/crashReporter.ts';

/** Passes on what went wrong in a page, as if it had been thrown here. */
export function capturePageFailure(
  crashReports: Pick<CrashReporter, 'captureException' | 'captureMessage'>,
  { area, level, origin, errorName, stackLines, tags, droppedCaptures }: Reported<typeof pageFailureReport>,
): void {
  if (droppedCaptures !== undefined)
    return crashReports.captureMessage(`renderer dropped ${droppedCaptures} boot-window captures`, {
      level: 'warn',
      // The text of a message stays here.
      tags: { ...tags, process: 'page', tamb_area: area, dropped: String(droppedCaptures) },
    });
  const name = errorClassName(errorName);
  const stack = [name, ...stackLines].join('\n');
  crashReports.captureException(Object.assign(new Error(), { name, stack }), {
    level: level === 'warning' ? 'warn' : 'error',
    tags: { ...tags, process: 'page', tamb_area: area, origin },
  });
}
