import { elapsedMs } from '../../foundation/clock.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { gatewayPaths } from '../../contracts/coordinator/gatewayWire.ts';
import { type CallReport, wayTo } from './callReport.ts';
import { fetchFrom } from './connection.ts';
import { classifyGatewayFailure } from './failures.ts';
import { refusalKindOf } from './refusal.ts';
import type { GatewayTiming } from './timing.ts';

/** The gateway's own word that it is well; absent when it says anything else, or nothing. */
export async function probeGatewayHealth(
  { healthProbeDeadline, clock }: GatewayTiming,
  of: { baseUrl: string; headers?: Record<string, string> },
  report?: (report: CallReport) => void,
): Promise<Record<string, unknown> | undefined> {
  const startedAt = clock.monotonicNow();
  const note = (outcome: Pick<CallReport, 'outcome' | 'httpStatus' | 'causeSummary'>) => {
    try {
      report?.({
        kind: 'gateway-call',
        method: 'health',
        latencyMs: elapsedMs(startedAt, clock.monotonicNow()),
        ...wayTo(of.baseUrl),
        ...outcome,
      });
    } catch {
      // A failed report doesn't change the answer.
    }
  };
  try {
    return await healthProbeDeadline.run(async (signal) => {
      const reply = await fetchFrom(of, gatewayPaths.health, { signal });
      if (!reply.ok) {
        await reply.body?.cancel();
        note({ outcome: refusalKindOf(reply), httpStatus: reply.status });
        return undefined;
      }
      const body: unknown = await reply.json();
      return isUnknownRecord(body) && body.ok === true ? body : undefined;
    });
  } catch (error) {
    const { outcome, causeSummary } = classifyGatewayFailure(error);
    note({ outcome, causeSummary });
    return undefined;
  }
}
