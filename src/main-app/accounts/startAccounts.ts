import { hostname } from 'node:os';
import { join } from 'node:path';
import type { AccountHostSettings } from '../../contracts/coordinator/hostSettings.ts';
import type { AppWindow } from '../../desktop-runtime/contract/windows.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import type { LocalEgressMode } from '../../foundation/model/settings/localEgressMode.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import { type AccountAdmission, createAccountAdmission } from './accountAdmission.ts';
import { type AccountRuntime, createAccountRuntime } from './accountRuntime.ts';
import { createAccountScoping } from './accountScoping.ts';
import { createAccountSwitch, type SwitchAccount } from './accountSwitch.ts';
import { createAuthService, type TambMivrenAuthService } from './auth/authService.ts';
import { describeRestoredSignIn } from './auth/reports/restoredSignIn.ts';
import { reportSignIn } from './auth/reports/signInReports.ts';
import { accountBackendClientDeps } from './backend/accountClients.ts';
import type { BackendAccess } from './backend/backendAccess.ts';
import { hasBoxDurableData, openEnvironmentBindings } from './environmentBindings.ts';
import { openCacheFiles } from './experiments/cacheFiles.ts';
import { createExperimentsService, type ExperimentsService } from './experiments/experimentsService.ts';
import type { SyncHostSettingsToBox } from './host-settings/boxHostSettings.ts';
import { onboardingSeenField, type OnboardingSeen } from './host-settings/onboardingSeenField.ts';
import { createMachineRegistrationGate, type MachineRegistrationGate } from './machineRegistration.ts';
import { listTambMachines, registerTambMachine } from './machines.ts';
import { createMessagesMirror, type MessagesMirror } from './messagesMirror.ts';
import { accessForTeam } from './readings/dashboard.ts';
import { checkMachineStoragePrivacy } from './readings/privacyMode.ts';
import { fetchMivrenProfile, updateProfileName, uploadProfilePicture } from './readings/profile.ts';
import { fetchTeamMemberPolicy } from './readings/teamPolicy.ts';
import { createSelectedTeamPush } from './selected-team/pushSelectedTeam.ts';
import { selectedTeamPorts } from './selected-team/selectedTeamWiring.ts';
import { type TeamSelection, wireSelectedTeam } from './selected-team/wireSelectedTeam.ts';
import { createTeamPolicy, type TeamPolicy } from './teamPolicy.ts';

/** What the accounts ask of the user's box. */
export interface AccountBox {
  readHostSettings(): Promise<AccountHostSettings>;
  syncHostSettingsToBox: SyncHostSettingsToBox;
  /** Without a mode, no team has a say. */
  applyLocalEgressMode(mode?: LocalEgressMode): void;
  resyncLocalToolPermissions(): Promise<void>;
  noteTeamChanged(): void;
}

export interface AccountsOptions {
  telemetry: Telemetry;
  box: AccountBox;
  onAccountScoped(scope: AccountScope): void;
  /** Whatever is kept for one account alone is to be dropped now. */
  onAccountDeparted(): void;
}

export interface Accounts {
  auth: TambMivrenAuthService;
  /** The sign-in as the rest of the host may know it. */
  admission: AccountAdmission;
  switchAccount: SwitchAccount;
  access: BackendAccess;
  experiments: ExperimentsService;
  runtime: AccountRuntime;
  teams: TeamSelection;
  teamPolicy: TeamPolicy;
  machines: MachineRegistrationGate;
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

/** Makes all that knows of the signed-in account, and lets each part hear of it in the right order. */
export function startAccounts(core: AccountsCore, options: AccountsOptions): Accounts {
  const { environment, clock, folders, settings, fetch, emitToPages, late } = core;
  const { telemetry, box } = options;

  const auth = createAuthService({
    environment,
    secrets: core.secrets,
    texts: core.texts,
    telemetry,
    fetch,
    clock,
    openExternal: core.openOutside,
    fetchProfile: (credentials) => fetchMivrenProfile({ ...access, ...credentials }),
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
  const experiments = createExperimentsService({
    ...environment,
    access,
    files: openCacheFiles(folders.userData),
    isDevBuild: !environment.packaged,
    sendExposures: null,
    clock,
  });
  const onboarding = onboardingSeenField({ ...box, settings, telemetry });
  const admission = createAccountAdmission({
    auth,
    scoping: createAccountScoping({
      environment: environmentOf(core),
      settings,
      abandonForeignOnboardingMirror: onboarding.onAccountDeparted,
      onScoped: options.onAccountScoped,
    }),
  });

  const teamPolicy = createTeamPolicy({
    readTeamAdminSettings: () => fetchTeamMemberPolicy(access),
    settings,
    applyLocalEgressMode: box.applyLocalEgressMode,
    onPolicyRead(policy, { isOtherCeiling }) {
      emitToPages('team-member-policy-changed', policy);
      if (isOtherCeiling && policy)
        box
          .resyncLocalToolPermissions()
          .catch((error: unknown) => reportDesktopEdgeFailure('host-settings', 'local-tool-ceiling', error));
    },
    clock,
  });
  const machines = createMachineRegistrationGate({
    isEnabled: (accountSlot) => checkMachineStoragePrivacy(access, { accountSlot, policy: 'account' }),
    register: (accountSlot) =>
      registerTambMachine(access, {
        accountSlot,
        label: hostname(),
        localToolPermission: settings.getLocalToolPermissionChoice(),
      }),
    onProblem: (error) => reportDesktopEdgeFailure('mivren-auth', 'machine-registration', error),
  });
  const messages = createMessagesMirror({
    async hasMessagesTools() {
      await experiments.whenReady();
      return experiments.isAuthenticatedBootstrapPending()
        ? null
        : experiments.checkFeatureGate('tamb_messages_tools', { disableExposureLog: true });
    },
    async readMessagesEnabled(accountSlot) {
      const isRegistered = await machines.ensure({
        kind: 'logged-in',
        authId: accountSlot,
        profileReady: false,
      });
      const roster = isRegistered ? await listTambMachines(access, { accountSlot }) : null;
      return roster?.machines.find(({ isCurrent }) => isCurrent)?.messagesEnabled ?? null;
    },
    settings,
    syncHostSettingsToBox: box.syncHostSettingsToBox,
  });
  const runtime = createAccountRuntime({
    teamPolicy,
    messages,
    readTeamAdminSettings: (teamId) => fetchTeamMemberPolicy(accessForTeam(access, teamId)),
    resyncLocalToolPermissions: box.resyncLocalToolPermissions,
    onAccountDeparted: options.onAccountDeparted,
  });
  const pushSelectedTeamToBox = createSelectedTeamPush(box.syncHostSettingsToBox);
  const teams = wireSelectedTeam(
    selectedTeamPorts({
      auth,
      access,
      gates: experiments,
      isScopeGateKnown: () => !experiments.isAuthenticatedBootstrapPending(),
      pushSelectedTeamToBox: () => pushSelectedTeamToBox(auth),
      refreshTeamPolicy: teamPolicy.refresh,
      noteTeamChanged: box.noteTeamChanged,
      emitToPages,
      telemetry,
    }),
    { clock },
  );

  let current: AuthStatus = { kind: 'logging-in' };
  const observe = (status: AuthStatus) => {
    const isFirst = current.kind === 'logging-in' && status.kind !== 'logging-in';
    current = status;
    experiments.noteAuthStatus(status);
    teams.noteTeamSelectionAuthStatus(status);
    runtime.observe(status);
    machines.observe(status);
    if (isFirst) {
      void pushSelectedTeamToBox(auth);
      void describeRestoredSignIn(auth).then((event) => reportSignIn(telemetry, event));
    }
    emitToPages('mivren-auth-status-changed', status);
  };
  admission.subscribe(observe);
  // Whoever finishes a sign-in in the browser late comes back to the app.
  const recheckOnFocus = (window: AppWindow | null) =>
    window?.on('focused', () => void auth.recheckMissedLogin());
  recheckOnFocus(core.mainWindows.current());
  core.mainWindows.onChanged(recheckOnFocus);
  auth.subscribeLoginFlight((flight) => emitToPages('mivren-login-flight-changed', flight));
  onboarding.onBoxConnected(teams.noteBoxConnected);

  let wasPending = true;
  experiments.subscribe(() => {
    const snapshot = experiments.getRendererSnapshot();
    late.experiments.set(snapshot);
    emitToPages('experiments-changed', snapshot);
    const isPending = experiments.isAuthenticatedBootstrapPending();
    // What had to wait for the account's gates goes on now.
    if (wasPending && !isPending) {
      runtime.observe(current);
      teams.refreshTeamSelection();
    }
    wasPending = isPending;
  });

  void admission.getStatus();
  experiments.start();
  late.experiments.set(experiments.getRendererSnapshot());

  return {
    auth,
    admission,
    switchAccount: createAccountSwitch({ auth, admission, telemetry }),
    access,
    experiments,
    runtime,
    teams,
    teamPolicy,
    machines,
    messages,
    onboarding,
    async dispose() {
      teamPolicy.stop();
      await experiments.dispose();
    },
  };
}

/** Only a box of one's own keeps its data on this computer, where another account could come upon it. */
function environmentOf({ environment, folders }: AccountsCore) {
  const descriptorUrl = environment.hostGateway.url;
  return descriptorUrl === undefined
    ? null
    : {
        bindings: openEnvironmentBindings(join(folders.userData, 'account-bindings.json')),
        descriptorUrl,
        allowRebind: environment.devAllowAccountRebind,
        hasExistingDurableData: () => hasBoxDurableData(folders.dataRoot),
      };
}
