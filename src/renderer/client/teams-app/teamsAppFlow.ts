import type {
  TeamsConnectedAccount,
  TeamsInstallResult,
  TeamsInstallState,
  TeamsOwnerTenant,
  TeamsTenant,
} from '../../../contracts/host/teamsApp.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import { createWorkspaceAppFlow, type Outcome, type Run } from '../workspace-app/workspaceAppFlow.ts';
import { heldFence, isFencedStep, type ReplyFence } from './replyFence.ts';
import { type TeamsAppSession, type TeamsNotices, teamsSessionOf } from './session.ts';
import type { TeamsConnectStep, TeamsOperation } from './step.ts';
import {
  arrivedAccount,
  failedTeamsStep,
  hasTeamsApp,
  isTeamsAppUpToDate,
  isTeamsRestingStep,
  pendingTeamsStep,
  refusedTeamsStep,
  rejectedTeamsStep,
  teamsConnectedStepOf,
  teamsIntegrationStepOf,
  teamsStepAfterUpdate,
} from './steps.ts';

type Step = TeamsConnectStep;

interface TeamsAppFlowDeps {
  desktop: Pick<
    DesktopClient,
    | 'getOrvoBotTeamsInstallState'
    | 'startOrvoBotTeamsConnect'
    | 'installOrvoBotTeamsApp'
    | 'reinstallOrvoBotTeamsApp'
    | 'uninstallOrvoBotTeamsApp'
    | 'disconnectOrvoBotTeamsAccount'
    | 'openExternal'
  >;
  clock: Clock;
}

const CAN_BE_LEFT: readonly Step['kind'][] = [
  'ask_admin_role',
  'connecting',
  'choose_tenant',
  'review_account',
  'failed',
];

interface InstallChoice {
  tenantId?: string;
  consentNonce?: string;
}

/** What the user was about to do when they had to connect first. */
type Intent = { kind: 'install'; choice: InstallChoice } | { kind: 'reinstall' | 'uninstall' };
const TO_INSTALL = { kind: 'install', choice: {} } as const;

/** All that belongs to the shown Bot, and goes with it. */
const nothingKnown = () => ({
  intent: TO_INSTALL as Intent,
  reviewedNonce: null as string | null,
  /** Microsoft's page must ask for the account, rather than take the last one. */
  isAccountChoiceRequired: false,
  /** The same, until the user turns back. */
  wantsAnotherAccount: false,
  lastChoice: null as InstallChoice | null,
  fence: null as ReplyFence | null,
  knownTenants: [] as readonly TeamsTenant[],
  notices: {} as TeamsNotices,
  nextReadAtMs: 0,
});

/** Installs, follows and removes the Microsoft Teams apps of Bots. */
export function createTeamsAppFlow({ desktop, clock }: TeamsAppFlowDeps) {
  let known = nothingKnown();

  const flow = createWorkspaceAppFlow<TeamsAppSession, TeamsInstallState>(clock, {
    name: 'teams',
    loading: { kind: 'loading' },
    loadFailed: failedTeamsStep('load'),
    read: (agentId) => read(agentId, null),
    stepOf: teamsIntegrationStepOf,
    noteStep(step) {
      if (isTeamsRestingStep(step) && step.kind !== 'pending_admin_approval') known.lastChoice = null;
      if (!isFencedStep(step)) known.fence = null;
    },
    sessionOf: (agentId, step, state) => teamsSessionOf(agentId, step, state, known.notices),
    start: () => void flow.load(),
    forget() {
      known = nothingKnown();
    },
    isDecidedElsewhere: ({ kind }) =>
      kind === 'pending_admin_approval' || kind === 'installing' || known.fence !== null,
    decisionPollMs: 3000,
    async lookAgain(trigger) {
      const step = stepNow();
      if (!step || !mayChangeByItself(step)) return;
      if (trigger === 'poll' && clock.monotonicNow() < known.nextReadAtMs) return;
      await flow.readAgain((fresh) => {
        known.fence = known.fence && heldFence(known.fence, step, fresh, clock.monotonicNow());
        return known.fence !== null;
      });
    },
  });
  const { session, installState, reload } = flow;
  const stepNow = () => session.get()?.step;

  async function read(agentId: string, consentNonce: string | null): Promise<TeamsInstallState> {
    const asked = known;
    const state = await desktop.getOrvoBotTeamsInstallState({ agentId, consentNonce });
    asked.nextReadAtMs = clock.monotonicNow() + (state.poll?.pollAfterMs ?? 0);
    return state;
  }

  const operate = (
    operation: TeamsOperation,
    busy: Step,
    work: (run: Run) => Promise<Outcome<Step>>,
    isDone?: (state: TeamsInstallState) => boolean,
  ): Promise<void> =>
    flow
      .operate({
        busy,
        failed: failedTeamsStep(operation),
        prepare() {
          if (operation !== 'disconnect') known.notices = {};
        },
        async work(run) {
          const before = installState.get();
          const outcome = await work(run);
          if (outcome && 'kind' in outcome && isFencedStep(outcome) && !run.isStale())
            known.fence = { before, startedAtMs: null, readsWithoutTeams: 0 };
          return outcome;
        },
        ...(isDone && { isDone }),
      })
      .catch(flow.report);

  /** What has to be settled with the user before an install can go ahead. */
  function stepBeforeInstall({ tenantId }: InstallChoice): Step | null {
    const tenants = installState.get()?.ownerTenants;
    if (!tenants || tenants.some((tenant) => tenant.tenantId === tenantId)) return null;
    if (known.isAccountChoiceRequired || tenants.length === 0) return { kind: 'ask_admin_role' };
    return tenants.length === 1 ? null : chooseTenant(tenants);
  }
  function chooseTenant(tenants: readonly TeamsOwnerTenant[]): Step {
    known.knownTenants = tenants;
    return { kind: 'choose_tenant', tenants };
  }
  const connectFor = (intent: Intent): Step => {
    known.intent = intent;
    return { kind: 'ask_admin_role' };
  };

  async function install(choice: InstallChoice = {}, { isConsented = false } = {}): Promise<void> {
    const wanted = { ...known.lastChoice, ...choice };
    const first = isConsented ? null : stepBeforeInstall(wanted);
    if (first) {
      known.intent = { kind: 'install', choice };
      return flow.turnTo(first);
    }
    known.lastChoice = wanted;
    const step = stepNow();
    const waiting = step?.kind === 'pending_admin_approval' ? step : null;
    const busy: Step = waiting ? { ...waiting, isChecking: true } : { kind: 'installing' };
    const { tenantId = null, consentNonce } = wanted;
    const work = async (run: Run) => {
      // Otherwise an admin who has just said no would be asked again, and the user would never hear of the answer.
      const decided = waiting && (await flow.reload(run));
      if (decided && decided.kind !== 'pending_admin_approval') return decided;
      if (run.isStale()) return null;
      const result = await desktop.installOrvoBotTeamsApp({
        agentId: run.agentId,
        tenantId,
        installPersonal: true,
        ...(consentNonce !== undefined && { consentNonce }),
      });
      if (run.isStale()) return null;
      return stepAfterInstall(run, result, wanted);
    };
    await operate('install', busy, work, (state) => hasTeamsApp(state, tenantId));
  }

  async function stepAfterInstall(
    run: Run,
    result: TeamsInstallResult,
    choice: InstallChoice,
  ): Promise<Step> {
    switch (result.kind) {
      case 'removed':
        return reload(run);
      case 'pending_admin_approval':
      case 'rejected':
      case 'failed': {
        // The answer may be about an earlier try, and Teams may have the Bot by now.
        const state = await flow.readBack(run);
        const connected = state && teamsConnectedStepOf(state);
        if (connected) return connected;
        if ('note' in result) return rejectedTeamsStep(result.note);
        if ('reason' in result) return failedTeamsStep('install', result.reason);
        return pendingTeamsStep(state);
      }
      case 'provisioning':
        return { kind: 'installing' };
      case 'installed': {
        const { tenant, catalogAppId, installedTeams, isReadyToAdd, teamsAppUrl, warning } = result;
        return {
          kind: 'installed',
          tenant,
          catalogAppId,
          installedTeams,
          ...(isReadyToAdd && { isReadyToAdd }),
          ...(teamsAppUrl && { teamsAppUrl }),
          ...(warning?.includes(' ') && { warning }),
        };
      }
      case 'not_connected':
        known.isAccountChoiceRequired ||= choice.tenantId !== undefined;
        return connectFor({ kind: 'install', choice: {} });
      case 'tenant_required':
        return chooseTenant(result.tenants);
      case 'unavailable':
        return { kind: 'unavailable', reason: 'provisioner_unavailable' };
      case 'unsupported_harness':
      case 'not_published':
        return { kind: 'unavailable', reason: result.kind };
    }
  }

  const reinstall = (consentNonce?: string) => {
    const work = async (run: Run): Promise<Step | null> => {
      const result = await desktop.reinstallOrvoBotTeamsApp({
        agentId: run.agentId,
        ...(consentNonce !== undefined && { consentNonce }),
      });
      if (run.isStale()) return null;
      switch (result.kind) {
        case 'updated':
        case 'up_to_date':
        case 'update_in_review':
          return teamsStepAfterUpdate(await reload(run), result.kind === 'update_in_review');
        case 'pending_admin_approval':
          return pendingTeamsStep(installState.get());
        case 'not_connected':
          return connectFor({ kind: 'reinstall' });
        case 'unsupported_harness':
          return { kind: 'unavailable', reason: result.kind };
        case 'failed':
          return failedTeamsStep('reinstall', result.reason);
      }
    };
    return operate('reinstall', { kind: 'updating' }, work, isTeamsAppUpToDate);
  };

  const uninstall = () => {
    const work = async (run: Run): Promise<Step | null> => {
      const before = installState.get();
      const result = await desktop.uninstallOrvoBotTeamsApp({ agentId: run.agentId });
      if (run.isStale()) return null;
      switch (result.kind) {
        case 'removed':
          if (result.catalogRemovalPendingAdmin && before) {
            const { tenant, catalogAppId, teamsAdminCenterUrl } = before;
            const links = teamsAdminCenterUrl === undefined ? {} : { teamsAdminCenterUrl };
            known.notices = { removalNotice: { tenant, catalogAppId, ...links } };
          }
          return reload(run);
        case 'not_connected':
          return connectFor({ kind: 'uninstall' });
        case 'unsupported_harness':
          return { kind: 'unavailable', reason: result.kind };
        case 'failed':
          return failedTeamsStep('uninstall', result.reason);
      }
    };
    return operate('uninstall', { kind: 'removing' }, work, (state) => !hasTeamsApp(state));
  };

  const disconnect = (tenantId: string) => {
    const work = async (run: Run) => {
      const tenants: readonly TeamsTenant[] = [
        ...(installState.get()?.ownerTenants ?? []),
        ...known.knownTenants,
      ];
      const tenant = tenants.find((one) => one.tenantId === tenantId) ?? { tenantId, displayName: null };
      const { stillInstalledAgentIds } = await desktop.disconnectOrvoBotTeamsAccount({
        agentId: run.agentId,
        tenantId,
      });
      if (run.isStale()) return null;
      known.isAccountChoiceRequired = true;
      known.notices =
        stillInstalledAgentIds.length > 0 ? { disconnectNotice: { tenant, stillInstalledAgentIds } } : {};
      return reload(run);
    };
    return operate('disconnect', { kind: 'disconnecting' }, work, ({ ownerTenants }) => {
      if (ownerTenants.some((one) => one.tenantId === tenantId && one.ownerConsent)) return false;
      known.isAccountChoiceRequired = true;
      return true;
    });
  };

  /** Sends the user to Microsoft, and waits for the account that they come back with. */
  const connectAccount = ({ isAdmin }: { isAdmin: boolean }) =>
    operate('connect', { kind: 'connecting', consentUrl: null }, async (run) => {
      const before = await read(run.agentId, null);
      if (run.isStale()) return null;
      const { consentUrl, nonce, adminConsentUrl } = await desktop.startOrvoBotTeamsConnect({
        agentId: run.agentId,
        requestAdminScopes: isAdmin,
        grantScopeTeam: false,
        forceAccountSelection: known.isAccountChoiceRequired || known.wantsAnotherAccount,
      });
      if (run.isStale()) return null;
      await desktop.openExternal({ url: consentUrl });
      const attempt = { adminScopes: isAdmin, adminConsentUrl };
      return {
        awaiting: { kind: 'connecting', consentUrl },
        async look(isOver) {
          // One reading that fails says nothing about the user's answer.
          const state = await read(run.agentId, nonce).catch(flow.report);
          if (run.isStale()) return null;
          if (state?.consentResult) return refusedTeamsStep(state.consentResult, attempt);
          const account = state && arrivedAccount(before, state);
          if (account) return reviewAccount(state, account, nonce);
          return isOver() ? refusedTeamsStep('other', attempt) : null;
        },
      };
    });

  function reviewAccount(state: TeamsInstallState, account: TeamsConnectedAccount, nonce: string): Step {
    installState.set(state);
    known.reviewedNonce = nonce;
    known.isAccountChoiceRequired = false;
    known.wantsAnotherAccount = false;
    const tenant = state.ownerTenants.find(({ tenantId }) => tenantId === account.tenantId);
    return { kind: 'review_account', account, tenant: tenant ?? null };
  }

  /** Goes on with what the user was about to do, with the account that they have come back with. */
  async function confirmAccount(): Promise<void> {
    const step = stepNow();
    if (step?.kind !== 'review_account') return;
    const { tenantId } = step.account;
    const { intent, reviewedNonce } = known;
    known.reviewedNonce = null;
    known.intent = TO_INSTALL;
    const consent = reviewedNonce === null ? {} : { consentNonce: reviewedNonce };
    if (intent.kind === 'install') await install({ tenantId, ...consent }, { isConsented: true });
    else if (intent.kind === 'reinstall') await reinstall(consent.consentNonce);
    else await uninstall();
    if (stepNow()?.kind === 'ask_admin_role') known.isAccountChoiceRequired = true;
  }

  return {
    ...flow.members,
    install: () => install(),
    /** Asks again for the install that waits for an admin, in case they have decided. */
    checkApproval() {
      const step = stepNow();
      const tenant = step?.kind === 'pending_admin_approval' ? step.tenant : null;
      return install(tenant ? { tenantId: tenant.tenantId } : {});
    },
    chooseTenant: (tenantId: string) => install({ tenantId }),
    connectAccount,
    confirmAccount,
    chooseAnotherAccount() {
      known.wantsAnotherAccount = true;
      flow.turnTo({ kind: 'ask_admin_role' });
    },
    /** Leaves a step that leads to an install, or one that has failed. A running operation goes on. */
    cancelConnect() {
      const step = stepNow();
      if (!step || !CAN_BE_LEFT.includes(step.kind)) return;
      flow.leave();
      known.intent = TO_INSTALL;
      known.reviewedNonce = null;
      known.wantsAnotherAccount = false;
      const state = installState.get();
      if (state) flow.show(teamsIntegrationStepOf(state));
      else void flow.load();
    },
    reinstall: () => reinstall(),
    uninstall,
    disconnect,
    retry() {
      const step = stepNow();
      if (step?.kind !== 'failed') return flow.load();
      switch (step.operation) {
        case 'connect':
          return Promise.resolve(flow.turnTo({ kind: 'ask_admin_role' }));
        case 'install':
          return install();
        case 'reinstall':
          return reinstall();
        case 'uninstall':
          return uninstall();
        case 'load':
        case 'disconnect':
          return flow.load();
      }
    },
  };
}

export type TeamsAppConnectFlow = ReturnType<typeof createTeamsAppFlow>;

const mayChangeByItself = (step: Step): boolean =>
  isTeamsRestingStep(step) ||
  step.kind === 'installing' ||
  (step.kind === 'failed' && step.operation === 'load');
