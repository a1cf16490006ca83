import { DirectionProvider } from '@base-ui/react/direction-provider';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { AvatarClientContext } from '../../avatars/avatarClient.ts';
import type { DesktopBridge } from '../../../contracts/bridges/desktopBridge.ts';
import { ReadStatus } from '../../client/reads/ReadStatus.tsx';
import { createClient } from '../../client/root/createClient.ts';
import { assembleDesktopClient } from '../../client/transport/desktopClient.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { KitQuestions } from '../../platform/app-kit/dialog/KitQuestions.tsx';
import { installBoundaryReporter } from '../../platform/app-kit/failure/boundaryReports.ts';
import { installRelaunch } from '../../platform/app-kit/failure/relaunch.ts';
import { KitErrorBoundary } from '../../platform/app-kit/failure/KitErrorBoundary.tsx';
import { trackKeyboardNavigation } from '../../platform/behaviours/keyboardNavigation.ts';
import { installFaultReporter } from '../../platform/faultReports.ts';
import { readingDirection } from '../../platform/input/readingDirection.ts';
import { showLanguage } from '../../platform/messages/activeCatalog.ts';
import { NavigationProvider } from '../../platform/navigation/views/NavigationProvider.tsx';
import { KitAnnouncer } from '../../platform/overlays/announcer.tsx';
import { KitOverlayLayerRoot } from '../../platform/overlays/overlayLayer.tsx';
import { AppRoot } from '../../shell/app-view/AppRoot.tsx';
import { nameLanguage, wearTheme } from './dressDocument.ts';
import { createWindowNavigation } from './windowNavigation.ts';

export function openMainWindow(bridge: DesktopBridge): void {
  void showLanguage(bridge.boot.language.resolved);
  const { client } = createClient({
    desktop: assembleDesktopClient(bridge),
    ports: bridge.ports,
    olderStorage: localStorage,
  });
  client.desktop.subscribe({
    'theme-changed': wearTheme,
    'language-changed'(language) {
      nameLanguage(language);
      void showLanguage(language.resolved);
    },
  });
  installFaultReporter(window, bridge.faults);
  installBoundaryReporter((caught) => {
    // A report that the host refuses has nobody left to hear of it.
    client.desktop.reportClientFailure({ kind: 'renderer_boundary_caught', ...caught }).catch(() => {});
  });
  installRelaunch(() => client.desktop.relaunchDesktop());
  trackKeyboardNavigation(document);
  // The window may close at any time, and with it what was typed a moment ago.
  addEventListener('pagehide', client.drafts.commitTyping);
  const navigation = createWindowNavigation(client);
  createRoot(document.getElementById('root')!).render(
    <StrictMode>
      <DirectionProvider direction={readingDirection()}>
        <TambClientProvider client={client} readStatus={ReadStatus}>
          <AvatarClientContext value={client}>
            <KitOverlayLayerRoot>
              <KitErrorBoundary boundary="window">
                <NavigationProvider runtime={navigation.runtime}>
                  <AppRoot />
                </NavigationProvider>
              </KitErrorBoundary>
              <KitQuestions />
              <KitAnnouncer />
            </KitOverlayLayerRoot>
          </AvatarClientContext>
        </TambClientProvider>
      </DirectionProvider>
    </StrictMode>,
  );
}
