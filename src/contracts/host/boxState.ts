/** What a page shows of the user's box. */
export type BoxHostPhase = 'settled' | 'following' | 'asleep' | 'waking' | 'away';

export type BoxMigrationPhase =
  'backing-up' | 'creating' | 'moving' | 'cleaning-up' | 'wiping' | 'done' | 'failed';

export const hasMigrationEnded = (phase: BoxMigrationPhase): phase is 'done' | 'failed' =>
  phase === 'done' || phase === 'failed';

export const RECREATE_REFUSALS = ['in-progress', 'rate-limited', 'store-not-durable', 'unknown'] as const;

/** What the backend says to a request to build the box anew. */
export type RebuildAnswer =
  | { status: 'started'; operationId: string }
  /** The operation runs, but its progress can't be told. */
  | { status: 'started-untrackable' }
  | { status: 'rejected'; reason: (typeof RECREATE_REFUSALS)[number] }
  | { status: 'rejected'; failure: { kind: 'backend-unavailable' } };

/** A step of a box that moves to another machine or is built anew. */
export interface BoxMigration {
  phase: BoxMigrationPhase;
  detail: string;
  operationId: string;
}

/** How the web traffic of the user's box gets out through this computer. */
export interface EgressTunnelStatus {
  /** `standby`: another computer does it. `asleep`: it goes on when the box wakes. */
  state: 'connected' | 'connecting' | 'standby' | 'asleep' | 'off';
  relayedStreams: number;
  refusedPrivateSites: number;
}
