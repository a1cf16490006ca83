import type { BoxHostSettings, HostSettingsPatch } from '../../../contracts/coordinator/hostSettings.ts';
import {
  reportDesktopEdgeFailure,
  reportDesktopEdgeFailureClass,
} from '../../../foundation/errors/edgeFailures.ts';
import type { RetryPolicy } from '../../../foundation/timing/retry.ts';

export interface FieldPush {
  field: keyof HostSettingsPatch;
  /** Reads the setting, anew for each attempt. */
  readCurrent(): HostSettingsPatch;
  /** Null when the box couldn't be reached. */
  sync(patch: HostSettingsPatch): Promise<BoxHostSettings | null>;
  /**
   * Without it, the push has landed when the box's answer holds the value of `field`, or none: a box that keeps no
   * such setting confirms nothing, and would be woken by each repeat.
   */
  confirmed?(patch: HostSettingsPatch, answer: BoxHostSettings): boolean;
  isCurrent?(): boolean;
  wait: Pick<RetryPolicy, 'schedule'>;
  reportAttemptFailure(error: unknown): void;
  reportExhausted(): void;
}

const MAX_ATTEMPTS = 5;

export const FIELD_PUSH_WAITS = {
  name: 'host-settings-field-push',
  initialDelayMs: 1000,
  maxDelayMs: 8000,
  maxAttempts: MAX_ATTEMPTS,
};

export const reportsOf = (leg: string): Pick<FieldPush, 'reportAttemptFailure' | 'reportExhausted'> => ({
  reportAttemptFailure: (error) => reportDesktopEdgeFailure('host-settings', leg, error),
  reportExhausted: () => reportDesktopEdgeFailureClass('host-settings', leg, 'exhausted'),
});

/** Brings one setting to the box, and tries again until the box confirms it. */
export async function confirmedFieldPush(push: FieldPush): Promise<'landed' | 'unwanted' | 'exhausted'> {
  const {
    field,
    isCurrent = () => true,
    confirmed = (patch, answer) => answer[field] === undefined || answer[field] === patch[field],
  } = push;
  for (let attempt = 1; isCurrent(); attempt++) {
    try {
      const patch = push.readCurrent();
      const answer = await push.sync(patch);
      if (answer !== null && confirmed(patch, answer)) return 'landed';
    } catch (error) {
      push.reportAttemptFailure(error);
    }
    if (!isCurrent()) break;
    if (attempt === MAX_ATTEMPTS) {
      push.reportExhausted();
      return 'exhausted';
    }
    await push.wait.schedule(attempt).elapsed;
  }
  return 'unwanted';
}
