/** What a page shows of the user's box. */
export type BoxHostPhase = 'settled' | 'following' | 'asleep' | 'waking' | 'away';

/** A step of a box that moves to another machine or is built anew. */
export interface BoxMigration {
  phase: string;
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
