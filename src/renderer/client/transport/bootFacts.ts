import type { DesktopBridge } from '../../../contracts/bridges/desktopBridge.ts';
import { isPackagedBuild } from '../../../contracts/boot/app.ts';
import type { BootSnapshot } from '../../../contracts/host/bootSnapshot.ts';

export type PagePlatform = 'linux' | 'mac' | 'windows';

export interface PageEnvironment extends Pick<BootSnapshot, 'usesProductionBackend' | 'devVoiceHarness'> {
  platform: PagePlatform;
  isDev: boolean;
  isWaylandClient: boolean;
}

/** What a page knows before it has asked for anything. */
export interface BootFacts {
  initialEnvironment: PageEnvironment;
  initialThemeState: BootSnapshot['theme'];
  initialLanguageState: BootSnapshot['language'];
  initialEgressTunnelEnabled: boolean;
  initialEgressTunnelStatus: BootSnapshot['egressTunnelStatus'];
  initialWebauthnProxyEnabled: boolean;
  initialAssistiveTechEnabled: boolean;
  initialBotColorInChatEnabled: boolean | null;
  initialZoomFactor: number;
  initialExperimentsSnapshot: BootSnapshot['experiments'];
  initialRosterPhotoAccess: BootSnapshot['rosterPhotos'];
  computerUseHelperName: string;
  /** The Bot whose chat is all that this window shows. */
  popoutAgentId: string | null;
  /** The thread of that Bot that the window opens with. */
  popoutTaskId: string | null;
}

const WAYLAND_ARG = '--tamb-wayland';

export function readBootFacts({
  boot,
  args,
  local,
}: Pick<DesktopBridge, 'boot' | 'args' | 'local'>): BootFacts {
  function valueOf(prefix: string): string | null {
    const given = args.find((arg) => arg.startsWith(prefix));
    return given === undefined ? null : decodeURIComponent(given.slice(prefix.length));
  }
  const zoomFactor = local.getZoomFactor();
  return {
    initialEnvironment: {
      platform: platformOf(navigator.userAgent),
      isDev: !isPackagedBuild,
      isWaylandClient: args.includes(WAYLAND_ARG),
      usesProductionBackend: boot.usesProductionBackend,
      devVoiceHarness: boot.devVoiceHarness,
    },
    initialThemeState: boot.theme,
    initialLanguageState: boot.language,
    initialEgressTunnelEnabled: boot.isEgressTunnelEnabled === true,
    initialEgressTunnelStatus: boot.egressTunnelStatus,
    initialWebauthnProxyEnabled: boot.isWebauthnProxyEnabled === true,
    initialAssistiveTechEnabled: boot.isAssistiveTechEnabled === true,
    initialBotColorInChatEnabled: boot.isBotColorInChatEnabled ?? null,
    initialZoomFactor: Number.isFinite(zoomFactor) ? zoomFactor : 1,
    initialExperimentsSnapshot: boot.experiments,
    initialRosterPhotoAccess: boot.rosterPhotos ?? null,
    computerUseHelperName: boot.computerUseHelperName,
    popoutAgentId: valueOf('--tamb-popout-agent='),
    popoutTaskId: valueOf('--tamb-popout-task='),
  };
}

function platformOf(userAgent: string): PagePlatform {
  if (/Mac/.test(userAgent)) return 'mac';
  return /Windows/.test(userAgent) ? 'windows' : 'linux';
}
