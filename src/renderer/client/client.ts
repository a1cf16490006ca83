import type { Clock } from '../../foundation/clock.ts';
import type { CellView } from '../../foundation/resources/cell.ts';
import { createAccountModule } from './account/accountModule.ts';
import { createBotActionsModule } from './act-in-app/botActionsStore.ts';
import { createActivityModule } from './activity/activityModule.ts';
import { createTasksViewModule } from './activity/tasksView.ts';
import { createAnswersModule } from './answers/answersModule.ts';
import { createFirstRunModule } from './account/first-run/firstRunModule.ts';
import { createCloudAgentsModule } from './cloud-agents/cloudAgentsModule.ts';
import { createComputerModule } from './box/computerModule.ts';
import { createConnectionModule } from './box/connectionModule.ts';
import { createFirstBoxModule } from './box/firstBoxModule.ts';
import { createChannelsModule } from './channels/channelsModule.ts';
import type { ModuleDeps } from './clientModule.ts';
import { createDirectoryModule } from './directory/directoryModule.ts';
import { createManageStageModule } from './directory/manageStage.ts';
import { createExperimentsModule } from './experiments/experimentsModule.ts';
import { createLibraryModule } from './library/libraryModule.ts';
import { createLauncherModule } from './launcher/launcherStore.ts';
import { createIntegrationsModule } from './integrations/integrationsModule.ts';
import { createInvitesModule } from './invites/invitesModule.ts';
import { createLookupsModule } from './lookups/lookupsModule.ts';
import { startModuleChain } from './moduleChain.ts';
import { createAlertModule } from './notices/alert.ts';
import { createNoticesModule } from './notices/noticesModule.ts';
import { createOffersModule } from './offers/offersModule.ts';
import { createCreditsModule } from './credits/creditsModule.ts';
import { createPreferencesModule } from './preferences/preferencesModule.ts';
import { createPresenceModule } from './presence/presenceModule.ts';
import { createReactionsModule } from './reactions/reactionsModule.ts';
import type { BootState } from './root/accountChange.ts';
import type { EnabledFeatures } from './root/enabledFeatures.ts';
import { createRosterFeedModule } from './root/rosterFeed.ts';
import { createRosterModule } from './roster/rosterModule.ts';
import { createSelectionModule } from './selection/selectionModule.ts';
import { createDraftsModule } from './send/drafts/draftsModule.ts';
import { createSkillsModule } from './skills/skillsModule.ts';
import { createSendModule } from './send/sendModule.ts';
import { createSharingModule } from './sharing/sharingModule.ts';
import { createSlackAppModule } from './slack-app/slackAppModule.ts';
import { createCallsModule } from './speech/calls/callsModule.ts';
import { createSpeechModule } from './speech/speechModule.ts';
import { createVoiceFloorModule } from './speech/voiceFloor.ts';
import { createTeamModule } from './team/teamModule.ts';
import { createTeamsAppModule } from './teams-app/teamsAppModule.ts';
import type { Reports } from './telemetry/reports.ts';
import { createTemplatesModule } from './templates/templatesModule.ts';
import { createTranscriptHoldModule } from './transcript/transcriptHoldModule.ts';
import { createTranscriptModule } from './transcript/transcriptModule.ts';
import type { DesktopClient } from './transport/desktopClient.ts';
import type { CoordinatorSource } from './transport/source.ts';
import { createUiStateModule } from './ui-state/uiStateModule.ts';
import { createUsageModule } from './usage/usageModule.ts';
import { createVaultModule } from './vault/vaultModule.ts';

interface RootMembers {
  desktop: DesktopClient;
  source: CoordinatorSource;
  clock: Clock;
  reports: Reports;
  /** Whether the account's data is there to be shown. */
  boot: CellView<BootState>;
  /** Null while nobody is signed in. */
  accountSlot: CellView<string | null>;
  /** Aborts when the account changes. */
  accountScope(): AbortSignal;
  /** Before the page goes: all that the user has typed, begun or changed is stored once this has settled. */
  storeLastWrites(): Promise<void>;
  enabledFeatures: CellView<EnabledFeatures>;
}

/** All that the screens of a window read and call. */
export interface Client extends RootMembers, ModuleMembers {}

type ModuleMembers = ReturnType<typeof createModules>['members'];

/**
 * One line per module. They are built, reset and told of what happened in this order, and disposed in reverse. A module
 * takes what it needs from those above it, so one that is missing or too low fails the type check.
 */
export const createModules = (deps: ModuleDeps, plainSource: CoordinatorSource) =>
  startModuleChain(deps)
    .add(createAlertModule)
    .add(createVoiceFloorModule)
    .add(createAccountModule)
    .add(createExperimentsModule)
    .add(createTeamModule)
    .add(createPreferencesModule)
    .add(createConnectionModule)
    .add(createUiStateModule)
    .add(createRosterModule)
    .add(createFirstBoxModule)
    .add(createFirstRunModule)
    .add(createTranscriptModule)
    .add(createNoticesModule)
    .add(createRosterFeedModule)
    .add((known) =>
      createSelectionModule({
        ...known,
        onlyAgentId: deps.desktop.popoutAgentId,
        firstTaskId: deps.desktop.popoutTaskId,
      }),
    )
    .add(createComputerModule)
    .add(createLauncherModule)
    .add(createSharingModule)
    .add(createTasksViewModule)
    .add(createManageStageModule)
    // What is dictated for an account that leaves has to reach its drafts before they are closed.
    .add(createSpeechModule)
    .add(createDraftsModule)
    .add(createPresenceModule)
    .add((known) => createSendModule({ ...known, source: plainSource }))
    .add(createAnswersModule)
    .add(createReactionsModule)
    .add(createActivityModule)
    .add(createVaultModule)
    .add(createUsageModule)
    .add(createOffersModule)
    .add(createCreditsModule)
    .add(createIntegrationsModule)
    .add(createSlackAppModule)
    .add(createTeamsAppModule)
    .add(createChannelsModule)
    .add(createDirectoryModule)
    .add(createSkillsModule)
    .add(createTemplatesModule)
    .add(createInvitesModule)
    .add(createLookupsModule)
    .add(createLibraryModule)
    .add(createCloudAgentsModule)
    .add(createBotActionsModule)
    .add(createCallsModule)
    .add(createTranscriptHoldModule);
