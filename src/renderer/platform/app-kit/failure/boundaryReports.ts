import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { createBufferedReporter } from '../../../../foundation/log/bufferedReporter.ts';
import type { PageBoundary } from '../../../../contracts/host/reportValues.ts';

export interface CaughtByBoundary {
  boundary: PageBoundary;
  errorClass: string;
  /** How often this boundary has caught something since the page began. */
  occurrence: number;
}

const reporter = createBufferedReporter<[CaughtByBoundary]>({
  capacity: 20,
  overflow: 'drop-newest',
  onReplayFailure: () => {},
});
const counts = new Map<string, number>();

/** Installs the function that gets what boundaries have caught. */
export const installBoundaryReporter = (report: ((caught: CaughtByBoundary) => void) | null): void =>
  reporter.install(report);

export function noteCaught(boundary: PageBoundary, error: unknown): void {
  const occurrence = (counts.get(boundary) ?? 0) + 1;
  counts.set(boundary, occurrence);
  const errorClass = error instanceof Error ? error.name : 'other';
  // A failed report must not disturb the caller, who is dealing with another failure.
  attemptSync(() => reporter.report({ boundary, errorClass, occurrence }));
}
