import { type Clock, elapsedMs } from '../../../foundation/clock.ts';
import { brandedId } from '../../../foundation/log/telemetryValues.ts';
import { type BoxRecord, streamDownRecord } from './boxRecords.ts';

/** Ties together the reports about one outage of the box's events. */
export interface StreamDownTracker {
  onConnected(stream: { generation: number }): void;
  onDown(loss: { reason: string; cause: string | null; generation: number }): void;
  /** Id of the current outage. Other reports about the box carry it too. */
  openReconnectId(): string | undefined;
  /** The coordinator is gone, and its streams with it. */
  noteLaunchRetired(): void;
}

export interface StreamDownTrackerDeps {
  clock: Pick<Clock, 'monotonicNow'>;
  mintReconnectId(): string;
  windowState(): { focused: boolean; visible: boolean };
  report(record: BoxRecord): void;
}

export function createStreamDownTracker(deps: StreamDownTrackerDeps): StreamDownTracker {
  const { clock } = deps;
  let connected: { generation: number; at: number } | null = null;
  let openReconnectId: string | undefined;
  return {
    onConnected({ generation }) {
      connected = { generation, at: clock.monotonicNow() };
      openReconnectId = undefined;
    },
    onDown(loss) {
      const last = connected;
      connected = null;
      const isSameStream = last?.generation === loss.generation;
      const lifetimeMs = last && isSameStream ? elapsedMs(last.at, clock.monotonicNow()) : undefined;
      const reconnectId = last ? deps.mintReconnectId() : undefined;
      openReconnectId = reconnectId ?? openReconnectId;
      const { focused, visible } = deps.windowState();
      const record = streamDownRecord(loss, lifetimeMs);
      deps.report({
        ...record,
        metadata: {
          ...record.metadata,
          reconnect_id: brandedId(reconnectId),
          window_focused: focused,
          window_visible: visible,
        },
      });
    },
    openReconnectId: () => openReconnectId,
    noteLaunchRetired() {
      connected = null;
      openReconnectId = undefined;
    },
  };
}
