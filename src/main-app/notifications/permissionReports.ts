import type { Clock } from '../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { boundedTelemetryToken as token, brandedErrorTag } from '../../foundation/log/telemetryValues.ts';
import { structuralEquals } from '../../foundation/resources/structuralEquals.ts';
import { DAY_MS } from '../../foundation/timing/durations.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import type { PermissionReading } from './permissionReading.ts';

/** Keeps the backend and the telemetry told whether this computer may notify. It serves one account. */
export interface PermissionTracker {
  refresh(): Promise<void>;
  refreshOnFocus(): void;
  dispose(): void;
}

export interface PermissionTrackerDeps {
  read(): Promise<PermissionReading>;
  send(reading: PermissionReading): Promise<void>;
  telemetry: Pick<Telemetry, 'track'>;
  clock: Clock;
}

const RESEND_AFTER_MS = DAY_MS;
const FOCUS_THROTTLE_MS = 60_000;

export function createPermissionTracker(deps: PermissionTrackerDeps): PermissionTracker {
  const { clock } = deps;
  let tracked: PermissionReading | null = null;
  let sent: { reading: PermissionReading; atMs: number } | null = null;
  let running: Promise<void> | null = null;
  let wantsReread = false;
  let focusedAtMs = Number.NEGATIVE_INFINITY;
  let isDisposed = false;

  const track = (reading: PermissionReading) => {
    if (structuralEquals(reading, tracked)) return;
    deps.telemetry.track('tamb.desktop.notification.permission', {
      os_permission: token(permissionOf(reading)),
      ...(reading.kind === 'known'
        ? { os_setting: token(reading.osSetting), macos_alert_setting: token(reading.macosAlertSetting) }
        : { unknown_reason: token(reading.reason), read_error: brandedErrorTag(reading.readError) }),
      trigger: token(tracked ? 'os_change' : 'snapshot'),
      previous_os_permission: tracked ? token(permissionOf(tracked)) : undefined,
    });
    tracked = reading;
  };
  const report = async (reading: PermissionReading) => {
    if (sent && structuralEquals(reading, sent.reading) && clock.now() - sent.atMs < RESEND_AFTER_MS) return;
    try {
      await deps.send(reading);
      sent = { reading, atMs: clock.now() };
    } catch (error) {
      if (!isDisposed) reportDesktopEdgeFailure('os-notifications', 'permission-report', error);
    }
  };
  const readWhileWanted = async () => {
    while (wantsReread) {
      wantsReread = false;
      const reading = await deps.read();
      if (isDisposed) break;
      track(reading);
      await report(reading);
    }
    running = null;
  };
  const refresh = () => {
    wantsReread = true;
    return (running ??= readWhileWanted());
  };

  return {
    refresh,
    refreshOnFocus() {
      if (clock.now() - focusedAtMs < FOCUS_THROTTLE_MS) return;
      focusedAtMs = clock.now();
      void refresh();
    },
    dispose() {
      isDisposed = true;
    },
  };
}

const permissionOf = (reading: PermissionReading) =>
  reading.kind === 'known' ? reading.osPermission : 'unknown';
