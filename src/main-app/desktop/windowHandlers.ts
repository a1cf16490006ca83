import type { HostCore } from '../../main-core/hostCore.ts';
import { DEFAULT_WEBSITE_URL, websiteUrlOf } from '../accounts/auth/authService.ts';
import { rewriteCommercialWebsiteUrl } from '../accounts/backend/websiteLinks.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { PopoutWindows } from './windows/popoutWindows.ts';
import type { AppWindowControls } from './windows/windowControls.ts';

export interface WindowHandlerParts {
  core: Pick<HostCore, 'openOutside' | 'links'> & {
    environment: Pick<HostCore['environment'], 'websiteUrl'>;
  };
  controls: AppWindowControls;
  popouts: Pick<PopoutWindows, 'openForAgent'>;
  /** Hears of each address that a page has opened in the browser. */
  onOpenedOutside?(url: string): void;
}

export const windowHandlers = ({ core, controls, popouts, onOpenedOutside }: WindowHandlerParts) =>
  ({
    getWindowState: async (_, { sender }) => controls.getWindowState(sender),
    isWindowShown: async () => controls.isShown(),
    minimizeWindow: async (_, { sender }) => controls.minimize(sender),
    focusWindow: async () => controls.focus(),
    toggleMaximizeWindow: async (_, { sender }) => controls.toggleMaximize(sender),
    closeWindow: async (_, { sender }) => controls.close(sender),
    resizeWindowWidth: async ({ deltaWidth }, { sender }) => controls.resizeWidth(sender, deltaWidth),
    pasteIntoPage: async (_, { sender }) => sender.paste(),
    setTitleBarOverlayTone: async ({ isOverlayTone }) => controls.setTitleBarOverlayTone(isOverlayTone),
    openChatPopout: async ({ agentId, at }) => popouts.openForAgent(agentId, { at: at ?? undefined }),
    async openExternal({ url }) {
      await core.openOutside(
        rewriteCommercialWebsiteUrl({
          url,
          websiteUrl: websiteUrlOf(core.environment),
          commercialWebsiteUrl: DEFAULT_WEBSITE_URL,
        }),
      );
      onOpenedOutside?.(url);
    },
    async markDeepLinksReady({ isReady }, { trustedContents }) {
      // Links go to the main window. A chat in a window of its own has nothing to say about that.
      if (trustedContents?.role === 'main') core.links.rendererAnnounced(isReady);
    },
  }) satisfies Partial<MainEdgeHandlers>;
