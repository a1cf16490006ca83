import type { LocaleState } from '../../foundation/model/settings/locales.ts';
import type { EgressTunnelStatus } from './boxState.ts';
import type { ThemeState } from './desktopSettings.ts';
import type { PageExperiments } from './experiments.ts';
import type { RosterPhotoAccess } from './rosterPhotos.ts';

/** While it starts, calls are rejected at once; the event `main-edge-served` ends that. */
export type MainEdgeState = 'starting' | 'served';

/** All that a page needs for its first paint, answered before the page's own code goes on. */
export interface BootSnapshot {
  /** Null on the first page of a run, which is there before the experiments are. */
  experiments: PageExperiments | null;
  theme: ThemeState;
  language: LocaleState;
  isAssistiveTechEnabled: boolean;
  isEgressTunnelEnabled: boolean;
  isWebauthnProxyEnabled: boolean;
  /** Null until the user has chosen. */
  isBotColorInChatEnabled: boolean | null;
  egressTunnelStatus: EgressTunnelStatus;
  mainEdge: MainEdgeState;
  rosterPhotos: RosterPhotoAccess | null;
  computerUseHelperName: string;
  usesProductionBackend: boolean;
  /** Who runs a voice call in a development build. */
  devVoiceHarness: 'backend' | 'package';
  /** Only in a developer's build that was started with them. */
  hasDeveloperTools?: boolean;
}
