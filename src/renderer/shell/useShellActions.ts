import { useMemo } from 'react';
import { parseMessageAddress } from '../../foundation/model/links/referenceLinks.ts';
import templateOverlay from '../bots/views/overlay/bot-template/entrypoint.ts';
import { seedComposer, seedComposerFromOutside } from '../chat/composer/intake/fillComposer.ts';
import { isFocusBesideThread } from '../client/selection/useViewedSessionId.ts';
import type { Client } from '../client/client.ts';
import { openCloudAgent } from '../client/cloud-agents/openCloudAgent.ts';
import type {
  CustomizeReference,
  FileTarget,
  PaneRequest,
  Reference,
  ShellActions,
} from '../client/shellActions.ts';
import { useClient } from '../client/useClient.tsx';
import { openBoxComputerOverlay } from '../computer/openComputer.ts';
import computerOverlay from '../computer/views/overlay/entrypoint.ts';
import { preloadMarketplaceHomepageLogos } from '../connectors/marketplace/preloadHomepage.ts';
import marketplaceOverlay from '../connectors/views/overlay/marketplace/entrypoint.ts';
import { reportOutcome } from '../platform/errorReports.ts';
import { lazyModule } from '../platform/lazyModule.tsx';
import { refuseEarlyPresses } from '../platform/stray-input/earlyPress.ts';
import { useTexts } from '../platform/messages/useTranslate.ts';
import type { NavigationActions } from '../platform/navigation/createNavigationRuntime.ts';
import { useNavigation } from '../platform/navigation/views/NavigationProvider.tsx';
import { settingsLink } from '../settings/panes.ts';
import sharedBotsOverlay from '../team-bot-pages/views/overlay/shared-bots/entrypoint.ts';
import teamBotOverlay from '../team-bot-pages/views/overlay/team-bot/entrypoint.ts';
import { customizeOpeners, customizeTargetOf, marketplaceParamsOf } from './customizeLinks.ts';
import { isUnasked, unaskedNavigation } from './deep-links/unaskedLinks.ts';
import { followDeepLink } from './deep-links/useDeepLinks.ts';

const skillSheet = lazyModule(() => import('../bots/manage/skills/OpenedSkillSheet.tsx'));

// Each feature adds the action that leads to it.
function shellActionsOf(client: Client, navigation: NavigationActions): ShellActions {
  const customize = customizeOpeners(navigation, marketplaceOverlay.link);
  return {
    openThread({ agentId, taskId, focusEntryId }) {
      client.launcher.close();
      // A request for an entry comes back here without one, by way of the window's bindings.
      const entryId = focusEntryId && parseMessageAddress(focusEntryId).entryId;
      if (entryId) client.desktopWindow.ingestFocusAgent({ id: agentId, taskId, entryId });
      else client.agentTasks.openThread({ agentId, taskId });
    },
    seedPrompt: (agentId, prompt, { isFromOutside, onSent } = {}) =>
      (isFromOutside ? seedComposerFromOutside : seedComposer)(client, agentId, prompt, onSent),
    openPane(request) {
      const { selection, launcher, uiState, desktop } = client;
      if (selection.readCurrentAgentId() !== request.agentId) {
        if (desktop.popoutAgentId !== null) return;
        selection.select(request.agentId);
      }
      launcher.close();
      client.manageStage.close();
      if (client.tasksView.snapshots.get() === 'board') client.tasksView.show('closed');
      const { agentId, automationId, overviewTab } = request;
      const tab = automationId ? 'routines' : overviewTab;
      if (automationId) client.automations.open({ agentId, automationId, target: request.target });
      if (tab) uiState.setInfoPaneTab(agentId, tab);
      uiState.infoPaneRequest.set({ ...request });
      uiState.revealInfoPane();
    },
    openReference: Object.assign(
      (reference: Reference, label: string) => {
        const target = customizeTargetOf(reference, label);
        if (target) return customize.openReference(target);
        const agentId = client.selection.readCurrentAgentId();
        if (reference.kind === 'skill' && agentId !== null)
          client.workflows.opened.set({ agentId, skillId: reference.id, label });
      },
      {
        prepare(reference: Reference, label: string) {
          const target = customizeTargetOf(reference, label);
          if (target) customize.openReference.prepare(target);
          else if (reference.kind === 'skill') reportOutcome('skill-preload', skillSheet.preload());
        },
      },
    ),
    openCustomize: Object.assign(
      (reference?: CustomizeReference) =>
        reference
          ? void navigation.open(marketplaceOverlay.link(marketplaceParamsOf(reference)))
          : customize.openCustomize(),
      {
        prepare() {
          customize.openCustomize.prepare();
          reportOutcome('marketplace-preload', preloadMarketplaceHomepageLogos(client));
        },
      },
    ),
    openCloudAgent: (bcId) => openCloudAgent(client, bcId),
    openFile(file) {
      const { agentId } = file;
      reportOutcome('box-intent', client.desktop.signalBoxIntent({ agentId, intent: 'file_open' }));
      if (!openFileOverChat(client, file)) client.openedFile.open(file);
    },
    openSettings: (place, how) =>
      void navigation[how?.isOver ? 'push' : 'open'](settingsLink(place, client.clock.now(), how)),
    openComputer(subagentId, options) {
      const route = {
        isCurrent: () => document.querySelector('.tamb-computer-overlay') !== null,
        open: (agentId: string) =>
          void navigation.open(computerOverlay.link({ agentId, ...(subagentId && { subagentId }) })),
      };
      openBoxComputerOverlay(client, route, subagentId, options);
    },
    openTeamBot: (place) => void navigation.open(teamBotOverlay.link(place)),
    // A chat's own window never turns to another.
    ...(client.desktop.popoutAgentId === null && {
      openEntity: (id) => client.selection.select(id),
      browseTeamBots: () => void navigation.open(sharedBotsOverlay.link()),
      importBotTemplate: (shareId, importEntry = 'chat_link', how) =>
        void navigation[how?.isOver ? 'push' : 'open'](templateOverlay.link({ shareId, importEntry })),
    }),
  };
}

/** Opens a file with the composer below it, unless a page is there already, whose place the file would take. */
function openFileOverChat({ experiments, pageStage, roster }: Client, file: FileTarget): boolean {
  if (pageStage.snapshots.get()) return false;
  experiments.logGateExposure('tamb_page_stage');
  if (!experiments.isGateOn('tamb_page_stage')) return false;
  const { activeElement } = document;
  return pageStage.open({
    agentId: file.agentId,
    isBesideThread: isFocusBesideThread(),
    groupChatId: roster.snapshots.get().agentsById.get(file.agentId)?.isGroup ? file.agentId : undefined,
    target: { kind: 'file', file },
    title: file.name ?? '',
    returnFocusTo: activeElement instanceof HTMLElement ? activeElement : null,
  });
}

/** `searchMessages` opens the palette. */
export function useShellActions(
  searchMessages: (query: string) => void,
  openCredits: NonNullable<ShellActions['openCredits']>,
): ShellActions {
  const client = useClient();
  const given = useNavigation();
  const texts = useTexts();
  return useMemo(() => {
    const navigation: NavigationActions = {
      ...given,
      open(link, options) {
        // A page that was opened over the settings or the marketplace would go on covering what comes, or lie hidden below.
        client.pageOverlay.closeWhere(({ above }) => above !== undefined);
        return given.open(link, options);
      },
    };
    const shell = { ...shellActionsOf(client, navigation), openCredits };
    if (client.desktop.popoutAgentId !== null) return shell;
    const dismissStage = () => navigation.close('overlay');
    const asked = { client, texts, shell, navigation, dismissStage };
    const held = unaskedNavigation(navigation);
    const unasked = {
      ...asked,
      navigation: held,
      shell: {
        ...shellActionsOf(client, held),
        openPane(request: PaneRequest) {
          shell.openPane?.(request);
          refuseEarlyPresses('info-pane');
        },
      },
    };
    return {
      ...shell,
      searchMessages,
      openDeepLink: (link, origin) =>
        followDeepLink(link, { ...(isUnasked(link) ? unasked : asked), ...origin }),
    };
  }, [client, given, texts, searchMessages, openCredits]);
}
