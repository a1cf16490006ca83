import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { BillingDialogHost } from '../billing/BillingDialogHost.tsx';
import { createBillingDialogStack } from '../billing/dialogStack.ts';
import { focusOpenComposer } from '../chat/composer/intake/fillComposer.ts';
import { type ShellActions, ShellActionsContext } from '../client/shellActions.ts';
import { useInfoPaneLayout, useSidebarLayout } from '../client/ui-state/useUiState.ts';
import { useClient } from '../client/useClient.tsx';
import { useKeyboardLockdown } from '../platform/input/keyboardLockdown.ts';
import { lazyModule } from '../platform/lazyModule.tsx';
import { useNavigation } from '../platform/navigation/views/NavigationProvider.tsx';
import { OverlaySurface } from '../platform/navigation/views/OverlaySurface.tsx';
import { useStore, useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { RosterFailureBanner } from './app-view/RosterFailureBanner.tsx';
import { UsageOffers, type UsageOffersProps } from '../usage/UsageOffers.tsx';
import { ChatArea } from './ChatArea.tsx';
import { useDeepLinks } from './deep-links/useDeepLinks.ts';
import { MeasuredContent } from './layout/ContentWidthSensor.tsx';
import { ShellFrameContext } from './layout/shellFrame.ts';
import { useShellPanels } from './layout/shellPanels.ts';
import { ShellRoot } from './layout/ShellRoot.tsx';
import { SidebarOpener } from './layout/SidebarOpener.tsx';
import { SidePanelStack, type SidePanelViews } from './layout/SidePanels.tsx';
import { useFocusAfterEscape } from './layout/useFocusAfterEscape.ts';
import { usePopoutTitle } from './layout/usePopoutTitle.ts';
import { useSidebarToggle } from './layout/useSidebarToggle.ts';
import { useShellWindowBindings } from './layout/windowBindings.ts';
import { WindowParts } from './layout/WindowParts.tsx';
import { palette } from './palette/paletteState.ts';
import { TeamPrivacyScreen } from './app-view/TeamPrivacyScreen.tsx';
import { ShellCommands } from './ShellCommands.tsx';
import { Sidebar } from './sidebar/Sidebar.tsx';
import { useShellActions } from './useShellActions.ts';

const panelViews: SidePanelViews = {
  outline: lazyModule(() => import('./info-pane/outline/OutlinePanel.tsx')).component(
    (module) => module.OutlinePanel,
  ),
  asyncTasks: lazyModule(() => import('../tasks/background/BackgroundTasksPanel.tsx')).component(
    (module) => module.BackgroundTasksPanel,
  ),
};

/** If a button had the focus, each blank of a user who types on would press it. */
const takeFocus = (message: HTMLElement | null) => message?.focus();

/** The signed-in user's Bots, and the conversation with one of them. */
export function Shell() {
  const client = useClient();
  const { desktop, desktopWindow, selection, roster, firstBoxBoot, botActions, firstRun } = client;
  const { openedFile, pageOverlay } = client;
  const agentId = useStoreSelector(selection.snapshots, ({ currentAgentId }) => currentAgentId);
  // Asks the newest roster: the one that was last drawn may lack the Bot, and the chat would be torn down for
  // a moment.
  const hasChat = useStoreSelector(
    roster.snapshots,
    () => agentId !== null && roster.snapshots.get().agentsById.has(agentId),
  );
  // Without a list, `NoChat` itself says what is wrong.
  const hasList = useStoreSelector(roster.snapshots, ({ loadState }) => loadState === 'ready');
  const hasJustOnboarded = useStore(firstRun.onboardedThisSession);
  const privacyBlock = useStoreSelector(firstBoxBoot, (boot) => boot.privacyBlock);

  const [billing] = useState(() => createBillingDialogStack(() => focusOpenComposer(client)));
  const actions = useShellActions(palette.open, billing.open);
  useDeepLinks(actions.openDeepLink, privacyBlock.kind !== 'blocked');
  usePopoutTitle();
  useFocusAfterEscape();
  useEffect(() => actions.openPane && botActions.lendPaneOpener(actions.openPane), [actions, botActions]);
  const rootRef = useRef<HTMLElement>(null);
  const attachKeyboardLockdown = useKeyboardLockdown({
    isActive: privacyBlock.kind === 'blocked',
    regionSelector: '.tamb-stage-message, [role="dialog"], [role="alertdialog"]',
  });
  const navigation = useNavigation();
  const revealChat = useCallback(() => {
    navigation.close('overlay');
    palette.close();
    openedFile.close();
    pageOverlay.close();
  }, [navigation, openedFile, pageOverlay]);
  const shellRootRef = useShellWindowBindings({
    rootRef,
    desktopWindow,
    attachKeyboardLockdown,
    selectAgent: selection.select,
    revealChat,
    actions,
  });
  const toggleSidebar = useSidebarToggle({ shellRef: rootRef, isInfoPaneOpen: useInfoPaneLayout().isOpen });
  const isSidebarHidden = useSidebarLayout().mode === 'hidden';
  const hasTasks = useStoreSelector(client.tasksView.snapshots, (phase) => phase !== 'closed');
  const isThreadBeside = useStore(client.uiState.isThreadSideBySideOptIn);
  const hasSidebar = desktop.popoutAgentId === null && !isSidebarHidden;
  const panels = useShellPanels();
  const developer = desktop.initialEnvironment.isDev
    ? { onShowFullConversation: panels.showFullConversation, onShowAsyncTasks: panels.showAsyncTasks }
    : undefined;
  const frame = useMemo(() => ({ toggleSidebar, panels, panelViews }), [toggleSidebar, panels]);

  if (privacyBlock.kind === 'blocked')
    return (
      <ShellRoot shellRootRef={shellRootRef} sidebar={null}>
        <TeamPrivacyScreen ref={takeFocus} enforcingTeams={privacyBlock.enforcingTeams} />
      </ShellRoot>
    );
  return (
    <ShellServices actions={actions} isDeferred={hasJustOnboarded || desktop.popoutAgentId !== null}>
      <ShellFrameContext value={frame}>
        <ShellCommands>
          <ShellRoot
            shellRootRef={shellRootRef}
            isEmpty={!hasChat}
            sidebar={
              hasSidebar ? (
                <Sidebar
                  developer={developer}
                  onOpenSearch={palette.open}
                  onToggleCollapsed={toggleSidebar}
                />
              ) : null
            }
            leadingControls={isSidebarHidden ? (hasTasks ? 'over-chat-with-tasks' : 'over-chat') : null}
            taskThreadLayout={isThreadBeside ? 'held' : null}
            banner={
              <>
                {(hasChat || hasList) && <RosterFailureBanner />}
                <WindowParts place="banner" />
              </>
            }
          >
            {isSidebarHidden && <SidebarOpener />}
            <MeasuredContent>
              <ChatArea agentId={hasChat ? agentId : null} />
              <SidePanelStack panels={panels} views={panelViews} />
            </MeasuredContent>
          </ShellRoot>
          <WindowParts />
        </ShellCommands>
      </ShellFrameContext>
      <OverlaySurface />
      <BillingDialogHost dialogs={billing} />
    </ShellServices>
  );
}

interface ShellServicesProps extends Pick<UsageOffersProps, 'isDeferred'> {
  actions: ShellActions;
  children: ReactNode;
}

/** What views ask of the window around them. */
const ShellServices = ({ actions, ...offers }: ShellServicesProps) => (
  <ShellActionsContext value={actions}>
    <UsageOffers {...offers} />
  </ShellActionsContext>
);
