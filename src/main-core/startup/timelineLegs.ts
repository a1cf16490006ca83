/** The legs of a start, in the order of the report. */
export const STARTUP_TIMELINE_LEGS = [
  'native_boot',
  'process_start',
  'app_ready_wait',
  'move_check',
  'main_handoff',
  'update_service',
  'auth_service',
  'renderer_hold',
  'experiments',
  'connector',
  'telemetry',
  'coordinator',
  'services',
  'window',
  'renderer',
] as const;

type TimelineLeg = (typeof STARTUP_TIMELINE_LEGS)[number];
/** A leg that follows the others, one at a time. */
export type StartupLeg = Exclude<TimelineLeg, 'native_boot' | 'process_start' | 'window' | 'renderer'>;

/** All times are milliseconds since the start of the process. */
export interface StartupTimes {
  nativeBootMs?: number;
  startedAt: number;
  chain: readonly { leg: StartupLeg; at: number }[];
  windowStartedAt?: number;
  loadedAt?: number;
  aliveAt?: number;
  serviceDoneAt?: number;
  settledAt?: number;
}

/** Beyond this, the system's clock must have been set meanwhile. */
const LONGEST_NATIVE_BOOT_MS = 60_000;

/** How long each leg took. */
export function startupTimelineFields(times: StartupTimes): Record<TimelineLeg, number | null> {
  const { nativeBootMs, startedAt, chain, windowStartedAt, loadedAt, aliveAt, settledAt } = times;
  const endOfChain = times.serviceDoneAt ?? settledAt;
  const took = new Map<TimelineLeg, number>();
  for (const [index, { leg, at }] of chain.entries()) {
    const endedAt = chain[index + 1]?.at ?? endOfChain;
    if (endedAt !== undefined) took.set(leg, (took.get(leg) ?? 0) + endedAt - at);
  }
  const between = (from: number | undefined, to: number | undefined) =>
    from === undefined || to === undefined ? undefined : Math.max(0, to - from);
  const fits = nativeBootMs !== undefined && nativeBootMs >= 0 && nativeBootMs <= LONGEST_NATIVE_BOOT_MS;
  const durations: Partial<Record<TimelineLeg, number>> = {
    ...Object.fromEntries(took),
    native_boot: fits ? nativeBootMs : undefined,
    process_start: startedAt,
    window: between(windowStartedAt, loadedAt ?? settledAt),
    renderer: between(loadedAt, aliveAt ?? settledAt),
  };
  return Object.fromEntries(
    STARTUP_TIMELINE_LEGS.map((leg) => {
      const duration = durations[leg];
      return [leg, duration === undefined ? null : Math.round(duration)];
    }),
  ) as Record<TimelineLeg, number | null>;
}
