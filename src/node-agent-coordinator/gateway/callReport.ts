import { randomBytes } from 'node:crypto';
import { type Clock, elapsedMs } from '../../foundation/clock.ts';
import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';
import type { CoordinatorReport } from '../../contracts/coordinator/control.ts';
import { TambGatewayUnreachableError } from './failures.ts';

export type CallReport = CoordinatorReport & { kind: 'gateway-call' };

export interface CallWatchDeps {
  clock: Clock;
  reportCall(report: CallReport, baseUrl: string): void;
  report(report: CoordinatorReport): void;
  traceWindowRoot(): string | undefined;
}

/** Times each call, and tells how it went. What the gateway itself refused says nothing about the way to it. */
export function createCallWatch({ clock, reportCall, report, traceWindowRoot }: CallWatchDeps) {
  return (method: string, baseUrl: string) => {
    const rootTraceparent = traceWindowRoot();
    const startEpochMs = clock.now();
    const startedAt = clock.monotonicNow();
    const endSpan = (durationMs: number, isError: boolean) => {
      if (rootTraceparent === undefined) return;
      const spanId = randomBytes(8).toString('hex');
      report({ kind: 'gateway-post', method, rootTraceparent, spanId, startEpochMs, durationMs, isError });
    };
    const call = (latencyMs: number) =>
      ({ kind: 'gateway-call', method, latencyMs, ...wayTo(baseUrl) }) as const;
    return {
      succeeded() {
        const latencyMs = elapsedMs(startedAt, clock.monotonicNow());
        reportCall({ ...call(latencyMs), outcome: 'ok' }, baseUrl);
        endSpan(latencyMs, false);
      },
      failed(failure: unknown) {
        const latencyMs = elapsedMs(startedAt, clock.monotonicNow());
        endSpan(latencyMs, true);
        if (!(failure instanceof TambGatewayUnreachableError)) return;
        const { kind: outcome, httpStatus, causeSummary } = failure;
        reportCall({ ...call(latencyMs), outcome, httpStatus, causeSummary }, baseUrl);
      },
    };
  };
}

/** A gateway's first label names its box, and the rest the cluster. */
export const clusterOf = (hostname: string): string | undefined =>
  /^[^.]+\.([^.]+\..*[a-z][^.]*)$/i.exec(hostname)?.[1];

/** What reports say about the way to a gateway. They leave out the box's own name. */
export function wayTo(baseUrl: string): Pick<CallReport, 'baseUrlKind' | 'cluster'> {
  const hostname = URL.parse(baseUrl)?.hostname ?? '';
  return {
    baseUrlKind: isLoopbackHostname(hostname) ? 'loopback' : 'remote',
    cluster: clusterOf(hostname),
  };
}
