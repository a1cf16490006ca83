import { DESKTOP_EVENT_LOOP_EVENT } from '../../contracts/host/telemetry/events/desktop.ts';
import { type Clock, delayWith } from '../../foundation/clock.ts';
import { boundedTelemetryToken, brandLiteralEnum } from '../../foundation/log/telemetryValues.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import type { OverlapMeter } from './overlapMeter.ts';
import type { Telemetry } from './telemetry.ts';
import type { WindowVisibilityTracker } from './windowVisibility.ts';

const SAMPLE_MS = 1000;
/** Nobody notices shorter ones. */
const NOTABLE_DELAY_MS = 100;

/** Checks once a minute whether the host keeps up, while somebody can see the app. Returns a function that ends it. */
export function watchEventLoop({
  telemetry,
  visibility,
  overlap,
  clock,
}: {
  telemetry: Pick<Telemetry, 'record'>;
  visibility: Pick<WindowVisibilityTracker, 'activity' | 'takeWindowSpan'>;
  overlap: Pick<OverlapMeter, 'arm' | 'take'>;
  clock: Clock;
}): () => void {
  const sample = async () => {
    const dueAt = clock.monotonicNow() + SAMPLE_MS;
    overlap.arm(dueAt);
    await delayWith(clock, SAMPLE_MS);
    const delayMs = clock.monotonicNow() - dueAt;
    const longestRun = overlap.take(delayMs);
    const { isFocused, focusChanges, transition } = visibility.takeWindowSpan();
    if (delayMs < NOTABLE_DELAY_MS) return;
    telemetry.record(DESKTOP_EVENT_LOOP_EVENT, 'info', {
      max_delay_ms: Math.round(delayMs),
      longest_run: boundedTelemetryToken(longestRun ?? 'none'),
      occlusion: brandLiteralEnum('unknown'),
      transition: brandLiteralEnum(transition),
      focused: isFocused,
      focus_changes: focusChanges,
    });
  };
  const run = createPollingPolicy({
    name: 'tamb-event-loop-sample',
    intervalMs: MINUTE_MS,
    hiddenIntervalMs: null,
    leading: false,
    activity: visibility.activity,
    clock,
  }).start(sample);
  return run.dispose;
}
