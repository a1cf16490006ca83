import { lazy } from '../../../foundation/lazy.ts';
import type { HostArea } from '../../hostArea.ts';
import type { ScreenCaptureService } from '../capture/screenCapture.ts';
import type { DesktopMountDeps, MountedDesktop } from './desktopMount.ts';

export interface DesktopMountArea extends HostArea, Pick<ScreenCaptureService, 'capture'> {
  isMounted(): boolean;
  isExpected(): boolean;
}

/** A Bot on the desktop. Nothing of it is loaded before the main window's page has come to rest and asks for it. */
export function createDesktopMountArea(deps: DesktopMountDeps): DesktopMountArea {
  let opened: MountedDesktop | null = null;
  const desktop = lazy(async () => {
    const { createMountedDesktop } = await import('./desktopMount.ts');
    return (opened = createMountedDesktop(deps));
  });
  return {
    name: 'desktop-mount',
    handlers: [
      {
        followDesktopMount: async () => (await desktop()).follow(),
        mountOnDesktop: async ({ agentId }) => (await desktop()).mount(agentId),
        shareMountableBots: async ({ accountSlot, bots }) => (await desktop()).shareBots(accountSlot, bots),
        shareMountedTalk: async ({ agentId, ...talk }) => (await desktop()).shareTalk(agentId, talk),
        settleSubmittedPrompt: async ({ id, end }) => (await desktop()).settle(id, end),
      },
    ],
    isMounted: () => opened?.isMounted() ?? false,
    isExpected: () => opened?.isExpected() ?? deps.core.settings.getMountedAgentId() !== null,
    holdsUnsaved: () => opened?.isTakingFiles() ?? false,
    capture: async () => (await desktop()).capture(),
    noteAccountDeparted: null,
    noteTeamChanged: null,
    dispose: () => opened?.dispose(),
  };
}
