import { type Cell, createCell } from '../foundation/resources/cell.ts';
import type { EgressTunnelStatus } from '../contracts/host/boxState.ts';
import type { PageExperiments } from '../contracts/host/experiments.ts';
import type { RosterPhotoAccess } from '../contracts/host/rosterPhotos.ts';
import type { SettingsReactions } from './settings/trackedSettingsStore.ts';

/** What the first stage reads and only the second can know. Until then the starting values hold. */
export interface LateSources {
  experiments: Cell<PageExperiments | null>;
  egressTunnelStatus: Cell<EgressTunnelStatus>;
  rosterPhotos: Cell<RosterPhotoAccess | null>;
  settingsReactions: Cell<SettingsReactions>;
  /** Whether the app keeps running when its last window is closed, since there is another way to bring it back. */
  outlivesWindows: Cell<() => boolean>;
}

export const createLateSources = (): LateSources => ({
  experiments: createCell<PageExperiments | null>(null),
  egressTunnelStatus: createCell<EgressTunnelStatus>({
    state: 'off',
    relayedStreams: 0,
    refusedPrivateSites: 0,
  }),
  rosterPhotos: createCell<RosterPhotoAccess | null>(null),
  settingsReactions: createCell<SettingsReactions>({}),
  outlivesWindows: createCell(() => false),
});
