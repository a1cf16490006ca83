import type { pageFailureReport } from '../../contracts/host/telemetry/reports/conversations.ts';
import type { Reported } from '../../contracts/host/telemetry/reportShape.ts';
import { errorClassName } from '../../foundation/errors/errorText.ts';
import type { CrashReporter } from '../../main-core/crashReporter.ts';

/** Passes on what went wrong in a page, as if it had been thrown here. */
export function capturePageFailure(
  crashReports: Pick<CrashReporter, 'captureException'>,
  { area, level, origin, errorName, stackLines }: Reported<typeof pageFailureReport>,
): void {
  const name = errorClassName(errorName);
  const stack = [name, ...stackLines].join('\n');
  crashReports.captureException(Object.assign(new Error(), { name, stack }), {
    level: level === 'warning' ? 'warn' : 'error',
    tags: { process: 'page', tamb_area: area, origin },
  });
}
