import type { AccountHostSettings } from '../../contracts/coordinator/hostSettings.ts';
import type { MachineRoster } from '../../contracts/host/machines.ts';
import type { LocalEgressMode } from '../../foundation/model/settings/localEgressMode.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import { type AccountAdmission, createAccountAdmission } from './accountAdmission.ts';
import { type AccountRuntime, createAccountRuntime } from './accountRuntime.ts';
import { createAccountScoping } from './accountScoping.ts';
import { createAccountSwitch, type SwitchAccount } from './accountSwitch.ts';
import { type AccountTracker, createAccountTracker } from './accountTracker.ts';
import { createAuthService, type TambMivrenAuthService } from './auth/authService.ts';
import { recheckOnFocus } from './auth/login/recheckOnFocus.ts';
import type { QuavIdentityOptions } from './auth/quav/quavIdentity.ts';
import { accountBackendClientDeps } from './backend/accountClients.ts';
import type { BackendAccess } from './backend/backendAccess.ts';
import type { ClockLead } from './backend/clockLead.ts';
import { boundEnvironmentOf } from './environmentBindings.ts';
import { openCacheFiles } from './experiments/cacheFiles.ts';
import { createExperimentsService, type ExperimentsService } from './experiments/experimentsService.ts';
import { createExposureSender } from './experiments/sendExposures.ts';
import { followSignIn } from './followSignIn.ts';
import type { SyncHostSettingsToBox } from './box-settings/boxHostSettings.ts';
import { onboardingSeenField, type OnboardingSeen } from './box-settings/onboardingSeenField.ts';
import type { MachineRegistrationGate } from './machineRegistration.ts';
import { createMessagesMirror, type MessagesMirror, readMessagesToolsGate } from './messagesMirror.ts';
import { accessForTeam } from './account-data/dashboard.ts';
import { fetchMivrenProfile, updateProfileName, uploadProfilePicture } from './account-data/profile.ts';
import { fetchTeamMemberPolicy } from './account-data/teamPolicy.ts';
import { createSelectedTeamPush } from './selected-team/pushSelectedTeam.ts';
import { selectedTeamPorts } from './selected-team/selectedTeamWiring.ts';
import { type TeamSelection, wireSelectedTeam } from './selected-team/wireSelectedTeam.ts';
import { createTeamPolicy, type TeamPolicy } from './enforceTeamPolicy.ts';
import { createThisMachine } from './thisMachine.ts';

/** What the accounts ask of the user's box. */
export interface AccountBox {
  readHostSettings(): Promise<AccountHostSettings>;
  syncHostSettingsToBox: SyncHostSettingsToBox;
  /** Applies the team's mode; undefined when no team has set one. */
  applyLocalEgressMode(mode?: LocalEgressMode): void;
  resyncLocalToolPermissions(): Promise<void>;
}

export interface AccountsOptions {
  /** Times the parts of the start. */
  beginLeg?(leg: 'experiments'): void;
  telemetry: Telemetry;
  box: AccountBox;
  clockLead: ClockLead;
  /** The partner's session, in an isolated deployment. */
  quavIdentity?: QuavIdentityOptions;
  /** Called when this computer's permission was changed on another one. */
  onCurrentMachinePermissionAdopted(): void;
}

export interface Accounts {
  auth: TambMivrenAuthService;
  /** The sign-in as the rest of the host may know it. */
  admission: AccountAdmission;
  switchAccount: SwitchAccount;
  tracker: AccountTracker;
  access: BackendAccess;
  clockLead: ClockLead;
  experiments: ExperimentsService;
  runtime: AccountRuntime;
  teams: TeamSelection;
  teamPolicy: TeamPolicy;
  machines: MachineRegistrationGate;
  /** Null while nobody is signed in, and for an account that has no list of its computers. */
  readMachines(): Promise<MachineRoster | null>;
  messages: MessagesMirror;
  onboarding: OnboardingSeen;
  dispose(): Promise<void>;
}

type AccountsCore = Pick<
  HostCore,
  | 'environment'
  | 'clock'
  | 'folders'
  | 'settings'
  | 'texts'
  | 'secrets'
  | 'getMachineId'
  | 'fetch'
  | 'emitToPages'
  | 'openOutside'
  | 'late'
> & { mainWindows: Pick<HostCore['mainWindows'], 'current' | 'onChanged'> };

const PERMISSION_CHECK_MS = 30_000;

/** Makes every part that knows the signed-in account, and lets each hear of it in the right order. */
export function startAccounts(core: AccountsCore, options: AccountsOptions): Accounts {
  const { environment, clock, folders, settings, emitToPages, late } = core;
  const { telemetry, box, clockLead } = options;
  const fetch = clockLead.listenTo(core.fetch);

  const auth = createAuthService({
    ...options.quavIdentity,
    environment,
    secrets: core.secrets,
    texts: core.texts.forPages,
    telemetry,
    fetch,
    clock,
    openExternal: core.openOutside,
    fetchProfile: async (credentials) => ({
      ...(await fetchMivrenProfile({ ...access, ...credentials })),
      ...(environment.devIsVeltamordUser && { isVeltamordUser: true }),
    }),
    updateProfileName: (credentials, name) => updateProfileName({ ...access, ...credentials }, name),
    uploadProfilePicture: (credentials, photo) => uploadProfilePicture({ ...access, ...credentials }, photo),
  });
  const access = accountBackendClientDeps({
    backend: environment.backend,
    fetch,
    getMachineId: core.getMachineId,
    featureGateOverrides: environment.featureGateOverrides,
    ensureMivrenAuthService: async () => auth,
  });
  options.beginLeg?.('experiments');
  const experiments = createExperimentsService({
    ...environment,
    access,
    files: openCacheFiles(folders.userData),
    isDevBuild: !environment.packaged,
    sendExposures: environment.analyticsOptedOut ? null : createExposureSender(access, clock),
    clock,
  });
  const onboarding = onboardingSeenField({ ...box, settings, telemetry });
  const admission = createAccountAdmission({
    auth,
    scoping: createAccountScoping({
      environment: boundEnvironmentOf(core),
      settings,
      abandonForeignOnboardingMirror: onboarding.onAccountDeparted,
    }),
  });

  const tracker = createAccountTracker();
  const teamPolicy = createTeamPolicy({
    readTeamAdminSettings: () => fetchTeamMemberPolicy(access),
    settings,
    applyLocalEgressMode: box.applyLocalEgressMode,
    onPolicyRead: (policy) => emitToPages('team-member-policy-changed', policy),
    resyncLocalToolPermissions: box.resyncLocalToolPermissions,
    clock,
  });
  tracker.addKeeper({
    noteAccountDeparted: teamPolicy.stop,
    noteTeamChanged: experiments.noteTeamChanged,
  });
  const thisMachine = createThisMachine({
    access,
    settings,
    onPermissionAdopted: options.onCurrentMachinePermissionAdopted,
  });
  const messages = createMessagesMirror({
    hasMessagesTools: () => readMessagesToolsGate(experiments),
    readMessagesEnabled: thisMachine.readMessagesEnabled,
    settings,
    syncHostSettingsToBox: box.syncHostSettingsToBox,
  });
  const runtime = createAccountRuntime({
    teamPolicy,
    messages,
    readTeamAdminSettings: (teamId) => fetchTeamMemberPolicy(accessForTeam(access, teamId)),
    resyncLocalToolPermissions: box.resyncLocalToolPermissions,
    clock,
  });
  const pushSelectedTeam = createSelectedTeamPush(box.syncHostSettingsToBox);
  const pushSelectedTeamToBox = () => pushSelectedTeam(auth);
  const teams = wireSelectedTeam(
    selectedTeamPorts({
      auth,
      access,
      gates: experiments,
      isScopeGateKnown: () => !experiments.isAuthenticatedBootstrapPending(),
      pushSelectedTeamToBox,
      refreshTeamPolicy: teamPolicy.refresh,
      noteTeamChanged: tracker.noteTeamChanged,
      emitToPages,
      telemetry,
    }),
    { clock },
  );

  experiments.subscribe(() => {
    const snapshot = experiments.getRendererSnapshot();
    late.experiments.set(snapshot);
    emitToPages('experiments-changed', snapshot);
  });
  const machines = thisMachine.registration;
  followSignIn({
    auth,
    admission,
    experiments,
    teams,
    tracker,
    runtime,
    machines,
    pushSelectedTeamToBox,
    telemetry,
    emitToPages,
  });
  recheckOnFocus(core.mainWindows, auth.recheckMissedLogin);
  auth.subscribeLoginFlight((flight) => emitToPages('mivren-login-flight-changed', flight));
  onboarding.onBoxConnected(teams.noteBoxConnected);

  const readMachines = async () => {
    const status = await admission.getStatus();
    return status.kind === 'logged-in' && status.authId !== undefined
      ? thisMachine.readMachines(status.authId)
      : null;
  };
  // Nothing announces that the user has forbidden something for this computer on another one.
  const permissionChecks = createPollingPolicy({
    name: 'computer-permission',
    intervalMs: PERMISSION_CHECK_MS,
    leading: false,
    clock,
  }).start(() => readMachines().catch(() => null));

  void admission.getStatus();
  experiments.start();
  late.experiments.set(experiments.getRendererSnapshot());

  return {
    auth,
    admission,
    switchAccount: createAccountSwitch({ auth, admission, telemetry }),
    tracker,
    access,
    clockLead,
    experiments,
    runtime,
    teams,
    teamPolicy,
    machines,
    readMachines,
    messages,
    onboarding,
    async dispose() {
      permissionChecks.dispose();
      teamPolicy.stop();
      await experiments.dispose();
    },
  };
}
