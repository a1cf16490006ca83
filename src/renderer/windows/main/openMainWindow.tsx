// Styles that bring a font after the window is drawn would have all its text laid out anew.
import 'katex/dist/katex.min.css';
import '../../platform/ui-kit/file-types/font.css';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { AvatarClientContext } from '../../avatars/avatarClient.ts';
import { MarkStageProvider } from '../../avatars/MarkStageProvider.tsx';
import type { DesktopBridge } from '../../../contracts/bridges/desktopBridge.ts';
import { DestinationHintOverlay } from '../../chat/links/destinationHint.tsx';
import { ComposerFeaturesContext } from '../../chat/composer/composerFeatures.ts';
import { clearComposerNoticesWithAccount } from '../../chat/composer/composerRegistry.ts';
import { dropStrayKeys } from '../../platform/stray-input/strayKeys.ts';
import { LinkPreviewsContext } from '../../chat/links/linkPreviewFacts.ts';
import { PageLinksContext } from '../../chat/links/pageLinks.tsx';
import { FeatureViewsContext } from '../../chat/featureViews.ts';
import { type ClientOptions, createClient } from '../../client/root/createClient.ts';
import { openLastWrites } from '../../client/persistence/lastWrites.ts';
import { assembleDesktopClient } from '../../client/transport/desktopClient.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { KitQuestions } from '../../platform/app-kit/dialog/KitQuestions.tsx';
import { installBoundaryReporter } from '../../platform/app-kit/failure/boundaryReports.ts';
import { installRelaunch } from '../../platform/app-kit/failure/relaunch.ts';
import { KitErrorBoundary } from '../../platform/app-kit/failure/KitErrorBoundary.tsx';
import { trackKeyboardNavigation } from '../../platform/behaviours/keyboardNavigation.ts';
import { readTypedDates } from '../../platform/behaviours/readTypedDates.ts';
import { selectBeyondFields } from '../../platform/behaviours/selectBeyondFields.ts';
import { stillCaretAtRest } from '../../platform/behaviours/stillCaret.ts';
import { copyWordsAlone } from '../../platform/clipboard/copyWordsAlone.ts';
import { EditMenu } from '../../platform/edit-menu/EditMenu.tsx';
import { createPageLinks } from '../../pages/links/pageLinks.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { installFaultReporter } from '../../platform/faultReports.ts';
import { showLanguage, translate } from '../../platform/messages/activeCatalog.ts';
import { followCalendar } from '../../platform/messages/followCalendar.ts';
import { NavigationProvider } from '../../platform/navigation/views/NavigationProvider.tsx';
import { KitAnnouncer } from '../../platform/overlays/announcer.tsx';
import { KitOverlayLayerRoot } from '../../platform/overlays/overlayLayer.tsx';
import { hasBegunTyping } from '../../platform/input/textFields.ts';
import { settingTexts } from '../../settings-rows/settingTexts.ts';
import { WindowNotices } from '../../shell/alerts/WindowNotices.tsx';
import { AppRoot } from '../../shell/app-view/AppRoot.tsx';
import { markUnasked } from '../../shell/deep-links/unaskedLinks.ts';
import { startHeapSampler } from '../../client/telemetry/heapSampler.ts';
import { createInactivityMark } from '../../client/telemetry/inactivityMark.ts';
import { createComposerFeatures } from './composerFeatures.ts';
import { shareVoiceFloor } from './shareVoiceFloor.ts';
import { endQuestionsWithAccount } from './endQuestions.ts';
import { followAppearance } from './followAppearance.ts';
import { followChatCover } from './followChatCover.ts';
import { followSpelling } from './followSpelling.ts';
import { LanguageDirection } from './LanguageDirection.tsx';
import { featureViews } from './featureViews.ts';
import { pageConnectivity } from './pageConnectivity.ts';
import { startFollower, startFollowers } from './startFollowers.ts';
import { createWindowNavigation } from './windowNavigation.ts';
import { createWindowReads } from './windowReads.ts';

export function openMainWindow(bridge: DesktopBridge, onShown: () => void): void {
  void showLanguage(bridge.boot.language.resolved);
  const desktop = assembleDesktopClient(bridge, {
    makeRendition: async (filename, file) =>
      (await import('../../client/image-preview/previewRendition.ts')).makePreviewRendition(filename, file),
  });
  const actInApp: ClientOptions['actInApp'] = {
    settingLabel: (anchor) => (settingTexts[anchor] ? translate(settingTexts[anchor].title) : anchor),
    openLink: (link, { isUnasked }) =>
      client.desktopWindow.ingestDeepLink(isUnasked ? markUnasked(link) : link),
    onError: (error) => captureError(error, { area: 'act-in-app' }),
  };
  const { client } = createClient({
    desktop,
    // A chat's own window hears the same messages, which would then run twice.
    ...(desktop.popoutAgentId === null && { actInApp }),
    isDocumentVisible: () => document.visibilityState === 'visible',
    isUserWriting: hasBegunTyping,
    ports: bridge.ports,
    olderStorage: localStorage,
    lastWrites: openLastWrites(sessionStorage, window),
    connectivity: pageConnectivity,
    loadCommerceRuntime: async () => (await import('../../commerce-kit/commerceRuntime.ts')).commerceRuntime,
  });
  client.desktop.subscribe({
    'close-began': () =>
      reportOutcome(
        'composer-drafts',
        client.storeLastWrites().then(() => client.desktop.noteReadyToClose()),
      ),
  });
  followAppearance(client);
  followCalendar();
  shareVoiceFloor(client.voiceFloor);
  installFaultReporter(window, bridge.faults);
  installBoundaryReporter((caught) =>
    client.reports.reportClientFailure({ kind: 'renderer_boundary_caught', ...caught }),
  );
  installRelaunch(() => client.desktop.relaunchDesktop());
  dropStrayKeys({
    hasBot(id) {
      const bot = client.roster.agentNow(id);
      // A Bot that another device hides gives way to the next.
      return bot !== undefined && (!bot.isHiddenFromSidebar || id === client.selection.readCurrentAgentId());
    },
    onPressOutside: (fn) => client.desktop.subscribe({ 'focus-agent': fn }),
  });
  trackKeyboardNavigation(document);
  stillCaretAtRest();
  selectBeyondFields(document);
  readTypedDates(document);
  copyWordsAlone(document);
  followSpelling(client);
  endQuestionsWithAccount(client);
  clearComposerNoticesWithAccount(client);
  startHeapSampler(client.reports, client.clock, {
    loadedAgents: () => client.roster.snapshots.get().agents.rows.length,
    loadedTranscriptEntries: client.transcript.countLoadedEntries,
    idleMinutesLast15m: createInactivityMark(client.clock).sampleIdleMinutes,
  });
  // A page that is reloaded isn't told beforehand.
  addEventListener('pagehide', () => void client.storeLastWrites());
  startFollowers(client);
  const navigation = createWindowNavigation(client);
  followChatCover(client, navigation.runtime.store);
  const reads = createWindowReads(client);
  if (bridge.boot.hasDeveloperTools)
    startFollower(client, {
      area: 'developer-tools',
      async load() {
        const { exposeDeveloperTools } = await import('../../shell/developer/developerTools.ts');
        return () => exposeDeveloperTools({ client, transport: bridge.edge, overrides: reads.overrides });
      },
    });
  createRoot(document.getElementById('root')!).render(
    <StrictMode>
      <LanguageDirection>
        <TambClientProvider client={client} {...reads}>
          <AvatarClientContext value={{ ...client, roster: { snapshots: client.displayedRoster } }}>
            <FeatureViewsContext value={featureViews}>
              <ComposerFeaturesContext value={createComposerFeatures(client)}>
                <KitOverlayLayerRoot>
                  <KitErrorBoundary boundary="window">
                    <NavigationProvider runtime={navigation.runtime}>
                      <WindowNotices>
                        <MarkStageProvider>
                          <LinkPreviewsContext value={client}>
                            <PageLinksContext value={createPageLinks(client)}>
                              <AppRoot
                                isSidebarShown={client.desktop.popoutAgentId === null}
                                onShown={onShown}
                              />
                            </PageLinksContext>
                          </LinkPreviewsContext>
                        </MarkStageProvider>
                      </WindowNotices>
                    </NavigationProvider>
                  </KitErrorBoundary>
                  <KitQuestions />
                  <EditMenu paste={() => client.desktop.pasteIntoPage()} />
                  <DestinationHintOverlay />
                  <KitAnnouncer />
                </KitOverlayLayerRoot>
              </ComposerFeaturesContext>
            </FeatureViewsContext>
          </AvatarClientContext>
        </TambClientProvider>
      </LanguageDirection>
    </StrictMode>,
  );
}
