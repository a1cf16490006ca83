import { useEffect, useEffectEvent, useRef } from 'react';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { useClient } from '../../client/useClient.tsx';

type Report = ArgsOf<'reportBoxVisibility'>;
type Facts<Field extends keyof Report> = { [Name in Field]: Report[Name] | undefined };

const HEARTBEAT_MS = 30_000;

export function useRecreateHeartbeat(
  isVisible: boolean,
  snapshot: Facts<'stage' | 'migrationPhase' | 'operationId' | 'surface'>,
): void {
  const { reports, clock } = useClient();
  const beat = useEffectEvent(() =>
    reports.reportBoxVisibility({ event: 'recreate', phase: 'heartbeat', ...withoutAbsent(snapshot) }),
  );
  useEffect(() => {
    if (!isVisible) return;
    const name = 'tamb-box-recreate-heartbeat';
    const polling = createPollingPolicy({ name, intervalMs: HEARTBEAT_MS, leading: false, clock });
    const run = polling.start(async () => beat());
    return () => run.dispose();
  }, [isVisible, clock]);
}

/** Reports a begin and an end for each time that the user sees that the box is away. */
export function useBoxVisibilityReport({
  event,
  isVisible,
  trigger,
  outcome = 'abandoned',
  ...facts
}: { event: Report['event']; isVisible: boolean } & Facts<
  'trigger' | 'outcome' | 'operationId' | 'kind' | 'surface'
>): void {
  const { reports } = useClient();
  // Keeps the last facts, which the lock has dropped by the time of the report.
  const lastSeen = useRef(facts);
  useEffect(() => {
    if (isVisible) lastSeen.current = facts;
  });
  const report = useEffectEvent((phase: 'begin' | 'end') =>
    reports.reportBoxVisibility({
      event,
      phase,
      ...withoutAbsent(lastSeen.current),
      ...(phase === 'begin' ? withoutAbsent({ trigger }) : { outcome }),
    }),
  );
  useEffect(() => {
    if (!isVisible) return;
    report('begin');
    return () => report('end');
  }, [isVisible]);
}
