import { onTestFinished } from 'vitest';
import { installEdgeFailureReporter } from '../edgeFailures.ts';

/**
 * Collects an area's failures, as leg and class, until the test ends. Test files share their modules, so what an
 * earlier one has left running may still report its own.
 */
export function hearEdgeFailures(area: string): string[] {
  const heard: string[] = [];
  installEdgeFailureReporter((from, leg, errorClass) => {
    if (from === area) heard.push(`${leg} ${errorClass}`);
  });
  onTestFinished(() => installEdgeFailureReporter(null));
  return heard;
}
