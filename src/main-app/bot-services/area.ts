import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { createConsoleLogSink } from '../../foundation/log/consoleLogSink.ts';
import { followTimeZone } from '../../foundation/system/followTimeZone.ts';
import { createRunCount } from '../../foundation/tasks/runCount.ts';
import { createRetryPolicy } from '../../foundation/timing/retry.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { createAccountMachines } from '../accounts/accountMachines.ts';
import { websiteUrlOf } from '../accounts/auth/authService.ts';
import { createSignedInAccount } from '../accounts/signedInAccount.ts';
import type { Accounts } from '../accounts/startAccounts.ts';
import type { BoxArea } from '../box/area.ts';
import type { AgentIdentity } from '../../contracts/coordinator/agentStatus.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import type { HostArea } from '../hostArea.ts';
import { agentAccessHandlers } from './clients/agentAccessHandlers.ts';
import { agentEditHandlers } from './clients/agentEditHandlers.ts';
import type { PhotoReference } from './clients/agentFacts.ts';
import { agentHandlers } from './clients/agentHandlers.ts';
import { createAgentsClient } from './clients/agents.ts';
import { messagingHandlers } from './clients/messagingHandlers.ts';
import { createOrvoBotClientSet } from './clients/orvoBot.ts';
import { createReviewInstructionsClient } from './clients/reviewInstructions.ts';
import { slackAppHandlers } from './clients/slackAppHandlers.ts';
import { slackLinkHandlers } from './clients/slackLinkHandlers.ts';
import { teamsAppHandlers } from './clients/teamsAppHandlers.ts';
import { createCloudAgentServices, pullRequestHandlers } from './cloud-agents/cloudAgentServices.ts';
import { contentHandlers } from './contents/contentHandlers.ts';
import { FIELD_PUSH_WAITS } from './synced-settings/confirmedFieldPush.ts';
import { deviceSettingHandlers } from './synced-settings/deviceSettingHandlers.ts';
import { hostSettingsHandlers } from './synced-settings/hostSettingsHandlers.ts';
import { currentMachineKey } from './synced-settings/pushLocalToolPermission.ts';
import { createHostSettingsPushScheduler, REPLAY_WAITS } from './synced-settings/pushScheduler.ts';
import { reconcileOnboardingSeen } from './synced-settings/reconcileOnboardingSeen.ts';
import { reviewInstructionHandlers } from './synced-settings/reviewInstructionHandlers.ts';
import { sidebarHandlers } from './synced-settings/sidebarHandlers.ts';
import { createTimeZoneChoice } from './synced-settings/timeZoneChoice.ts';
import { agentActions } from './server-bots/actions/agentActions.ts';
import { cardActions } from './server-bots/actions/cardActions.ts';
import { conversationActions } from './server-bots/actions/conversationActions.ts';
import { feedbackActions } from './server-bots/actions/feedbackActions.ts';
import { flightActions } from './server-bots/actions/flightActions.ts';
import { placeActions } from './server-bots/actions/placeActions.ts';
import { productActions } from './server-bots/actions/productActions.ts';
import { mainAgentActions } from './server-bots/actions/mainAgentActions.ts';
import { mcpAppActions } from './server-bots/actions/mcpAppDocuments.ts';
import { routineActions } from './server-bots/actions/routineActions.ts';
import { subagentActions } from './server-bots/actions/subagentActions.ts';
import { taskActions } from './server-bots/actions/taskActions.ts';
import { searchActions } from './server-bots/actions/searchActions.ts';
import { virtualCardActions } from './server-bots/actions/virtualCardActions.ts';
import { readServerIdentities } from './server-bots/serverIdentities.ts';
import { createRosterReadLog } from './server-bots/rosterReadLog.ts';
import { transcriptBlobRequests } from './server-bots/transcriptBlobs.ts';
import { createServerRosters } from './server-bots/serverRosters.ts';
import { createMeetingsController } from './meetings/meetingsController.ts';
import { createAutomationWebhookKeyStore } from './webhooks/webhookKeyStore.ts';
import { skillPublishActions } from './skill-publishing/skillPublishActions.ts';
import { publicTemplateHandlers } from './templates/publicTemplate.ts';
import { templateActions } from './templates/templateActions.ts';

export interface BotServicesDeps {
  core: Pick<
    HostCore,
    'clock' | 'settings' | 'texts' | 'runtime' | 'folders' | 'environment' | 'getMachineId' | 'emitToPages'
  >;
  accounts: Pick<
    Accounts,
    'access' | 'admission' | 'tracker' | 'onboarding' | 'experiments' | 'machines' | 'messages'
  >;
  box: Pick<BoxArea, 'hostSettings' | 'accountScope' | 'onBoxStream'>;
  /** Called when this computer's permission was changed from another one. */
  onCurrentMachinePermissionAdopted(fn: () => void): void;
  photoOf: PhotoReference;
}

export interface BotServicesArea extends HostArea {
  readServerAgents(access: BackendAccess, options: { isOutdated: boolean }): Promise<AgentIdentity[]>;
}

/** What the host does for Bots through the backend. */
export function createBotServicesArea(deps: BotServicesDeps): BotServicesArea {
  const { core, accounts, box, photoOf } = deps;
  const { clock, settings } = core;
  const texts = core.texts.forPages;
  const { access, experiments } = accounts;
  const websiteUrl = websiteUrlOf(core.environment);
  const language = () => texts.locale;
  const orvoBot = createOrvoBotClientSet({ access, photoOf, clock, language, websiteUrl });
  const rosters = createServerRosters({
    clock,
    photoOf,
    // Only a developer has a terminal beside the app.
    logServerRosterReads: core.runtime.facts.isPackaged
      ? undefined
      : createRosterReadLog({ sink: createConsoleLogSink({ useColors: process.stderr.isTTY }), clock }),
  });
  const cloudAgents = createCloudAgentServices({ clock, emit: core.emitToPages });
  const account = createSignedInAccount({ getStatus: accounts.admission.getStatus, access, texts });
  const timeZone = createTimeZoneChoice({
    ...orvoBot,
    settings,
    box: box.hostSettings,
    onChanged: (state) => core.emitToPages('time-zone-changed', state),
  });
  const onboarding = reconcileOnboardingSeen({
    device: accounts.onboarding.onboardingSeen,
    server: orvoBot.runtimeSettings,
    settings,
    deviceSeenBelongsTo: (scope) => settings.getHasSeenOnboardingAccountScope() === scope,
    reportFailure: reportDesktopEdgeFailure,
  });
  const toBox = { boxAccountScope: box.accountScope, syncHostSettingsToBox: box.hostSettings.push };
  const scheduler = createHostSettingsPushScheduler({
    ...toBox,
    replayWait: createRetryPolicy({ ...REPLAY_WAITS, clock }),
  });
  const wait = createRetryPolicy({ ...FIELD_PUSH_WAITS, clock });
  const uploads = createRunCount();

  accounts.tracker.follow((account) => account && void timeZone.reconcile());
  const systemZone = followTimeZone(() => accounts.tracker.current() && void timeZone.reconcile());
  deps.onCurrentMachinePermissionAdopted(() => scheduler.retire(box.accountScope(), currentMachineKey));
  box.onBoxStream((isLive) => {
    if (!isLive) return;
    scheduler.replayForActiveAccount();
    void timeZone.noteBoxReached();
  });

  return {
    name: 'bot-services',
    isTransferring: uploads.isRunning,
    noteTeamChanged: cloudAgents.noteTeamChanged,
    noteAccountDeparted: cloudAgents.noteAccountDeparted,
    dispose() {
      systemZone.dispose();
      cloudAgents.noteAccountDeparted();
    },
    async readServerAgents(accountAccess, { isOutdated }) {
      const roster = await rosters.of(accountAccess);
      if (isOutdated) roster.noteRosterChanged();
      const teams = createAgentsClient({ access: accountAccess }, { photoOf });
      return readServerIdentities(roster.read(), teams.listAgents());
    },
    handlers: [
      agentHandlers({ ...orvoBot, account, rosters }),
      agentEditHandlers({ account, rosters }),
      agentAccessHandlers({ ...orvoBot, rosters }),
      messagingHandlers(orvoBot),
      createMeetingsController({ access, isEnabled: () => experiments.checkFeatureGate('tamb_pitman') }),
      slackLinkHandlers({ account, websiteUrl }),
      slackAppHandlers({ ...orvoBot, rosters }),
      teamsAppHandlers({ ...orvoBot, rosters }),
      pullRequestHandlers({ account }),
      publicTemplateHandlers(access),
      contentHandlers({
        access,
        rosters,
        readTimeZone: () => timeZone.read().override ?? timeZone.read().detected,
        uploads,
        onUploadProgress: (progress) => core.emitToPages('bot-file-upload-progress', progress),
        onAutoReviewChanged: (agentId) => core.emitToPages('bot-auto-review-changed', { agentId }),
      }),
      reviewInstructionHandlers({
        settings,
        scheduler,
        wait,
        server: createReviewInstructionsClient({ access }),
      }),
      sidebarHandlers({ ...orvoBot, box: box.hostSettings, settings, clock }),
      hostSettingsHandlers({ onboarding, timeZone, settings }),
      deviceSettingHandlers({
        ...toBox,
        settings,
        scheduler,
        machines: createAccountMachines({ access, account, registration: accounts.machines }),
        getMachineId: core.getMachineId,
        claimMessagesEnabledMirror: accounts.messages.claimMessagesEnabledMirror,
        emitWebauthnProxyChanged: (isEnabled) => core.emitToPages('webauthn-proxy-changed', isEnabled),
        hasMessages: core.runtime.facts.platform === 'darwin',
        wait,
      }),
    ],
    serverRequests: [
      conversationActions({ clock }),
      transcriptBlobRequests,
      agentActions({ rosters }),
      mainAgentActions({
        rosters,
        userTeamScopeOn: () => experiments.checkFeatureGate('orvo_bot_user_team_scope'),
      }),
      feedbackActions,
      placeActions,
      productActions,
      flightActions,
      searchActions,
      skillPublishActions({
        isOn: () =>
          experiments.getDynamicConfig('tamb_skill_publish_desktop_session', { disableExposureLog: true })
            .enabled,
      }),
      templateActions({ rosters, photoOf, language: () => texts.locale }),
      taskActions,
      subagentActions,
      routineActions({
        readTimeZone: () => timeZone.read().override ?? timeZone.read().detected,
        webhookKeys: createAutomationWebhookKeyStore({
          userDataFolder: core.folders.userData,
          secrets: core.runtime.secrets,
        }),
      }),
      cardActions,
      mcpAppActions,
      cloudAgents.serverRequests,
      virtualCardActions({ texts }),
    ],
  };
}
