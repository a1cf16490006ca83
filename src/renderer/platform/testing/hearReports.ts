import { onTestFinished } from 'vitest';
import { type ErrorClient, installErrorClient } from '../errorReports.ts';

/**
 * Collects an area's reports until the test ends. Test files share their modules, so what an earlier one has left
 * running may still report its own.
 */
export function hearReports(area: string): Parameters<ErrorClient>[] {
  const heard: Parameters<ErrorClient>[] = [];
  installErrorClient((...report) => {
    if (report[1].area === area) heard.push(report);
  });
  onTestFinished(() => installErrorClient(null));
  return heard;
}
