import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { telemetryReportMethods } from '../../../contracts/host/methods/telemetryReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

type ReportMethod = keyof typeof telemetryReportMethods;

/** A function for each of the host's report methods. None waits, and none fails. */
export type Reports = { readonly [Method in ReportMethod]: (report: ArgsOf<Method>) => void };

export function createReports(desktop: Pick<DesktopClient, ReportMethod | 'initialEnvironment'>): Reports {
  const senderOf = (method: ReportMethod) => (report: never) => {
    const send: (report: never) => Promise<unknown> = desktop[method];
    send(report).catch((error: unknown) => {
      // Reporting this failure could cause the next.
      if (desktop.initialEnvironment.isDev) console.warn(`[tamb] ${method} was refused:`, error);
    });
  };
  // Made on first use, like the host's calls: the list of methods would bring all their checks into the page.
  const known: Partial<Record<ReportMethod, unknown>> = {};
  return new Proxy(known, {
    get: (_, name) => (isReportMethod(name) ? (known[name] ??= senderOf(name)) : undefined),
  }) as Reports;
}

const isReportMethod = (name: string | symbol): name is ReportMethod =>
  typeof name === 'string' && name.startsWith('report');
