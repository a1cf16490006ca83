import type { DaemonReport } from '../../contracts/daemon/daemonReports.ts';
import type { Clock } from '../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { createTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import { AiMethods } from '../../proto/duzaziru/v1/ai_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { createTambMivrenBackendClient } from '../accounts/backend/backendClient.ts';
import { launchId } from './launchId.ts';
import { mayReport, sendIfAllowed } from './reportConsent.ts';

type MetricName = Extract<DaemonReport, { kind: 'metric' }>['name'];

/** Named figures on their way to the service. A batch that fails is lost, and the next one begins anew. */
export interface NumericMetricsBuffer {
  report(metric: MetricName, value: number): void;
  flush(): Promise<void>;
  discard(): void;
}

const AiService = serviceOf('duzaziru.v1.AiService', AiMethods);
const MOST_METRICS = 1000;
const TIMEOUT_MS = 10_000;

export function createNumericMetricsBuffer({
  access,
  platform,
  clock,
}: {
  access: BackendAccess;
  platform: string;
  clock: Clock;
}): NumericMetricsBuffer {
  const flushes = createTaskQueue();
  let pending: { metric: MetricName; value: number; timestampMs: bigint }[] = [];
  return {
    report(metric, value) {
      if (!Number.isFinite(value)) return;
      pending = [...pending, { metric, value, timestampMs: BigInt(clock.now()) }].slice(-MOST_METRICS);
    },
    flush: () =>
      flushes.run(async () => {
        const taken = pending;
        pending = [];
        if (taken.length === 0) return;
        const metrics = taken.map((metric) => ({
          ...metric,
          clientVersion: access.backend.clientVersion,
          sessionId: launchId,
          os: platform,
        }));
        try {
          await sendIfAllowed(mayReport(access), () =>
            createTambMivrenBackendClient(AiService, access).reportClientNumericMetrics(
              { metrics },
              { timeoutMs: TIMEOUT_MS },
            ),
          );
        } catch (error) {
          reportDesktopEdgeFailure('numeric-metrics', 'submit', error);
        }
      }),
    discard: () => void (pending = []),
  };
}
