import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import { installCrashClient, tagPageFailures } from '../client/telemetry/crashClient.ts';
import { installFaultReporter } from '../platform/faultReports.ts';

/** For small windows, which have no client: their host takes what fails in them. */
export function reportFailures(
  host: { reportFailure(failure: ArgsOf<'reportPageFailure'>): Promise<unknown> },
  name: 'panel' | 'capture',
): void {
  // The record of how reliable the app is counts the main pages alone.
  installFaultReporter(window, { report() {} });
  tagPageFailures('window', name);
  installCrashClient({ reportPageFailure: (failure) => void host.reportFailure(failure).catch(() => {}) });
}
