import { BOOT_SNAPSHOT_CHANNEL } from '../contracts/bridges/pageChannels.ts';
import type { Channels } from '../desktop-runtime/contract/channels.ts';
import type { Value } from '../foundation/ports/value.ts';
import type { LocaleState } from '../foundation/model/settings/locales.ts';
import type { BootSnapshot } from '../contracts/host/bootSnapshot.ts';
import type { ThemeState } from '../contracts/host/desktopSettings.ts';
import type { DesktopEnvironment } from './environment/desktopEnvironment.ts';
import type { LateSources } from './lateSources.ts';
import type { MainEdge } from './mainEdgeState.ts';

export interface BootSnapshotSources {
  channels: Pick<Channels, 'serveNow'>;
  theme: { getState(): ThemeState };
  language: { getState(): LocaleState };
  settings: {
    getEgressTunnelEnabled(): boolean;
    getWebauthnProxyEnabled(): boolean;
    getBotColorInChatEnabled(): boolean | null;
  };
  usesAssistiveTech(): boolean;
  mainEdge: Pick<MainEdge, 'read'>;
  late: Pick<LateSources, 'experiments' | 'egressTunnelStatus' | 'rosterPhotos'>;
  computerUseHelperName: string;
  environment: Pick<DesktopEnvironment, 'usesProductionBackend' | 'devVoiceHarness' | 'devCapability'>;
}

/** Gives each page its first state. The page waits meanwhile, so only what the host knows already is in it. */
export function answerBootSnapshot(sources: BootSnapshotSources): void {
  const { channels, theme, language, settings, usesAssistiveTech, mainEdge, late } = sources;
  channels.serveNow(BOOT_SNAPSHOT_CHANNEL, () => {
    const snapshot: BootSnapshot = {
      experiments: late.experiments.get(),
      theme: theme.getState(),
      language: language.getState(),
      isAssistiveTechEnabled: usesAssistiveTech(),
      isEgressTunnelEnabled: settings.getEgressTunnelEnabled(),
      isWebauthnProxyEnabled: settings.getWebauthnProxyEnabled(),
      isBotColorInChatEnabled: settings.getBotColorInChatEnabled(),
      egressTunnelStatus: late.egressTunnelStatus.get(),
      mainEdge: mainEdge.read(),
      rosterPhotos: late.rosterPhotos.get(),
      computerUseHelperName: sources.computerUseHelperName,
      usesProductionBackend: sources.environment.usesProductionBackend,
      devVoiceHarness: sources.environment.devVoiceHarness,
      hasDeveloperTools: sources.environment.devCapability,
    };
    return snapshot as unknown as Value;
  });
}
