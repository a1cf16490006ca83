import type {
  TeamsInstallResult,
  TeamsInstallState,
  TeamsOwnerTenant,
  TeamsTenant,
} from '../../../contracts/host/teamsApp.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createStaleGuard, type IsStale } from '../../../foundation/tasks/staleGuard.ts';
import type { PollingPolicy } from '../../../foundation/timing/polling.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import { heldFence, isFencedStep, type ReplyFence } from './replyFence.ts';
import { type TeamsAppSession, type TeamsNotices, teamsSessionOf } from './session.ts';
import type { TeamsConnectStep, TeamsOperation } from './step.ts';
import {
  failedTeamsStep,
  isTeamsRestingStep,
  pendingTeamsStep,
  refusedTeamsStep,
  rejectedTeamsStep,
  teamsConnectedStepOf,
  teamsIntegrationStepOf,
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
  clock: Pick<Clock, 'monotonicNow'>;
  /** Paces the look-out for what happens in the browser. */
  consentPolling: Pick<PollingPolicy, 'start'>;
  /** Paces the look-out for an install, and for what an admin decides. */
  installPolling: Pick<PollingPolicy, 'start'>;
}

const CONSENT_WAIT_MS = 10 * 60_000;

const CAN_BE_LEFT: readonly Step['kind'][] = [
  'ask_admin_role',
  'connecting',
  'choose_tenant',
  'review_account',
  'failed',
];

/** What one command does, for the Bot that it was meant for. */
interface Run {
  agentId: string;
  isStale: IsStale;
}

interface InstallChoice {
  tenantId?: string;
  consentNonce?: string;
}

/** What the user was about to do when they had to connect first. */
type Intent = { kind: 'install'; choice: InstallChoice } | { kind: 'reinstall' | 'uninstall' };
const TO_INSTALL = { kind: 'install', choice: {} } as const;

/** What a command ends in. With `state`, that reading is the one that counts from now on. */
interface Landing {
  step: Step;
  state?: TeamsInstallState;
}

/** Of a command that has come too late. */
const DROPPED: Landing = { step: { kind: 'idle' } };

/** All that belongs to the shown Bot, and goes with it. */
const nothingKnown = () => ({
  lastState: null as TeamsInstallState | null,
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

/**
 * Installs, follows and removes the Microsoft Teams app of one Bot at a time. Whatever began for another Bot, or
 * before the user turned back, lands no step any more, though what it did stands.
 */
export function createTeamsAppFlow({ desktop, clock, consentPolling, installPolling }: TeamsAppFlowDeps) {
  const session = createCell<TeamsAppSession | null>(null, { name: 'teams-app' });
  const guard = createStaleGuard();
  const refreshes = createStaleGuard();
  let known = nothingKnown();
  let running: Run | null = null;
  let consentWait: Handle | null = null;
  let installWatch: Handle | null = null;
  /** Who shows a Bot's app: a row, and perhaps a dialog over it. The last one counts. */
  let viewers: readonly { agentId: string }[] = [];

  const report = (error: unknown) => captureError(error, { area: 'orvo-bot-teams' });
  const stepNow = () => session.get()?.step;

  function show(step: Step) {
    const agentId = session.get()?.agentId;
    if (agentId === undefined) return;
    if (isTeamsRestingStep(step) && step.kind !== 'pending_admin_approval') known.lastChoice = null;
    session.set(teamsSessionOf(agentId, step, known.lastState, known.notices));
    const isWatched =
      step.kind === 'pending_admin_approval' || step.kind === 'installing' || known.fence !== null;
    if (isWatched) installWatch ??= installPolling.start(lookAgain);
    else stopWatching();
  }

  function stopWatching() {
    installWatch?.dispose();
    installWatch = null;
  }
  function stopWaiting() {
    consentWait?.dispose();
    consentWait = null;
  }

  async function readState({ agentId }: Run, consentNonce: string | null = null): Promise<TeamsInstallState> {
    const state = await desktop.getOrvoBotTeamsInstallState({ agentId, consentNonce });
    known.nextReadAtMs = clock.monotonicNow() + (state.poll?.pollAfterMs ?? 0);
    return state;
  }
  const landOnState = async (run: Run): Promise<Landing> => {
    const state = await readState(run);
    return { step: teamsIntegrationStepOf(state), state };
  };
  /** What was done stands, also where it can't be read back. */
  const reload = async (run: Run): Promise<Landing> => {
    try {
      return await landOnState(run);
    } catch (error) {
      report(error);
      if (!run.isStale()) known.lastState = null;
      return { step: failedTeamsStep('load') };
    }
  };

  function begin(): Run | null {
    const agentId = session.get()?.agentId;
    if (agentId === undefined || running) return null;
    stopWaiting();
    return { agentId, isStale: guard.supersede() };
  }

  /** Shows the busy step, then what the operation gives. */
  async function operate(
    operation: TeamsOperation,
    busy: Step,
    work: (run: Run) => Promise<Landing>,
  ): Promise<void> {
    const run = begin();
    if (!run) return;
    running = run;
    const before = known.lastState;
    if (operation !== 'load' && operation !== 'disconnect') known.notices = {};
    known.fence = null;
    show(busy);
    let landing: Landing;
    try {
      landing = await work(run);
    } catch (error) {
      report(error);
      landing = { step: failedTeamsStep(operation) };
      if (operation === 'load' && isLasting(error) && !run.isStale()) known.lastState = null;
    }
    if (running === run) running = null;
    if (run.isStale()) return;
    if (landing.state) known.lastState = landing.state;
    if (operation !== 'load' && isFencedStep(landing.step))
      known.fence = { before, startedAtMs: null, readsWithoutTeams: 0 };
    show(landing.step);
  }

  const load = () => operate('load', { kind: 'loading' }, landOnState);

  /** Reads how things stand by now, unless the user is in the middle of something. */
  async function lookAgain(): Promise<void> {
    if (clock.monotonicNow() >= known.nextReadAtMs) await refresh();
  }
  async function refresh(): Promise<void> {
    const now = session.get();
    if (!now || !mayChangeByItself(now.step) || running) return;
    const hasMovedOn = guard.watch();
    const isOvertaken = refreshes.supersede();
    const run: Run = { agentId: now.agentId, isStale: () => hasMovedOn() || isOvertaken() };
    let fresh: TeamsInstallState | null = null;
    let failure: unknown;
    try {
      fresh = await readState(run);
    } catch (error) {
      report(error);
      failure = error;
    }
    // The user may have taken the first step of something meanwhile.
    const step = stepNow();
    if (run.isStale() || running || !step || !mayChangeByItself(step)) return;
    if (!fresh) {
      if (isLasting(failure)) show(failedTeamsStep('load'));
      return;
    }
    known.fence = known.fence && heldFence(known.fence, step, fresh, clock.monotonicNow());
    if (known.fence) return;
    known.lastState = fresh;
    show(teamsIntegrationStepOf(fresh));
  }

  /** What has to be settled with the user before an install can go ahead. */
  function stepBeforeInstall({ tenantId }: InstallChoice): Step | null {
    const tenants = known.lastState?.ownerTenants;
    if (!tenants || tenants.some((tenant) => tenant.tenantId === tenantId)) return null;
    if (known.isAccountChoiceRequired || tenants.length === 0) return { kind: 'ask_admin_role' };
    return tenants.length === 1 ? null : chooseTenant(tenants);
  }
  function chooseTenant(tenants: readonly TeamsOwnerTenant[]): Step {
    known.knownTenants = tenants;
    return { kind: 'choose_tenant', tenants };
  }
  const connectFor = (intent: Intent): Landing => {
    known.intent = intent;
    return { step: { kind: 'ask_admin_role' } };
  };

  async function install(choice: InstallChoice = {}, { isConsented = false } = {}): Promise<void> {
    const wanted = { ...known.lastChoice, ...choice };
    const first = isConsented ? null : stepBeforeInstall(wanted);
    if (first) {
      known.intent = { kind: 'install', choice };
      return show(first);
    }
    known.lastChoice = wanted;
    const step = stepNow();
    const busy: Step =
      step?.kind === 'pending_admin_approval' ? { ...step, isChecking: true } : { kind: 'installing' };
    await operate('install', busy, async (run) => {
      const { tenantId = null, consentNonce } = wanted;
      const result = await desktop.installOrvoBotTeamsApp({
        agentId: run.agentId,
        tenantId,
        installPersonal: true,
        ...(consentNonce !== undefined && { consentNonce }),
      });
      if (run.isStale()) return DROPPED;
      return landingOf(run, result, wanted);
    });
  }

  async function landingOf(run: Run, result: TeamsInstallResult, choice: InstallChoice): Promise<Landing> {
    switch (result.kind) {
      case 'removed':
        return reload(run);
      case 'pending_admin_approval':
      case 'rejected':
      case 'failed': {
        // What was answered may be about an earlier try, while Teams has the Bot by now.
        const { state } = await reload(run);
        const read = state && { state };
        const connected = state && teamsConnectedStepOf(state);
        if (connected) return { step: connected, state };
        if ('note' in result) return { step: rejectedTeamsStep(result.note), ...read };
        if ('reason' in result) return { step: failedTeamsStep('install', result.reason), ...read };
        return { step: pendingTeamsStep(state ?? null), ...read };
      }
      case 'provisioning':
        return { step: { kind: 'installing' } };
      case 'installed': {
        const { tenant, catalogAppId, installedTeams, isReadyToAdd, teamsAppUrl, warning } = result;
        return {
          step: {
            kind: 'installed',
            tenant,
            catalogAppId,
            installedTeams,
            ...(isReadyToAdd && { isReadyToAdd }),
            ...(teamsAppUrl && { teamsAppUrl }),
            ...(warning?.includes(' ') && { warning }),
          },
        };
      }
      case 'not_connected':
        known.isAccountChoiceRequired ||= choice.tenantId !== undefined;
        return connectFor({ kind: 'install', choice: {} });
      case 'tenant_required':
        return { step: chooseTenant(result.tenants) };
      case 'unavailable':
        return { step: { kind: 'unavailable', reason: 'provisioner_unavailable' } };
      case 'unsupported_harness':
      case 'not_published':
        return { step: { kind: 'unavailable', reason: result.kind } };
    }
  }

  const reinstall = (consentNonce?: string) =>
    operate('reinstall', { kind: 'updating' }, async (run) => {
      const result = await desktop.reinstallOrvoBotTeamsApp({
        agentId: run.agentId,
        ...(consentNonce !== undefined && { consentNonce }),
      });
      if (run.isStale()) return DROPPED;
      switch (result.kind) {
        case 'updated':
        case 'up_to_date':
        case 'update_in_review': {
          const landing = await reload(run);
          return { ...landing, step: afterUpdate(landing.step, result.kind === 'update_in_review') };
        }
        case 'pending_admin_approval':
          return { step: pendingTeamsStep(known.lastState) };
        case 'not_connected':
          return connectFor({ kind: 'reinstall' });
        case 'unsupported_harness':
          return { step: { kind: 'unavailable', reason: result.kind } };
        case 'failed':
          return { step: failedTeamsStep('reinstall', result.reason) };
      }
    });

  const uninstall = () =>
    operate('uninstall', { kind: 'removing' }, async (run) => {
      const before = known.lastState;
      const result = await desktop.uninstallOrvoBotTeamsApp({ agentId: run.agentId });
      if (run.isStale()) return DROPPED;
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
          return { step: { kind: 'unavailable', reason: result.kind } };
        case 'failed':
          return { step: failedTeamsStep('uninstall', result.reason) };
      }
    });

  const disconnect = (tenantId: string) =>
    operate('disconnect', { kind: 'disconnecting' }, async (run) => {
      const tenants: readonly TeamsTenant[] = [
        ...(known.lastState?.ownerTenants ?? []),
        ...known.knownTenants,
      ];
      const tenant = tenants.find((one) => one.tenantId === tenantId) ?? { tenantId, displayName: null };
      const { stillInstalledAgentIds } = await desktop.disconnectOrvoBotTeamsAccount({
        agentId: run.agentId,
        tenantId,
      });
      if (run.isStale()) return DROPPED;
      known.isAccountChoiceRequired = true;
      known.notices =
        stillInstalledAgentIds.length > 0 ? { disconnectNotice: { tenant, stillInstalledAgentIds } } : {};
      return reload(run);
    });

  /** Sends the user to Microsoft, and waits for the account that they come back with. */
  async function connectAccount({ isAdmin }: { isAdmin: boolean }): Promise<void> {
    let attempt: { run: Run; nonce: string; adminConsentUrl: string | null } | null = null;
    await operate('connect', { kind: 'connecting', consentUrl: null }, async (run) => {
      const { consentUrl, nonce, adminConsentUrl } = await desktop.startOrvoBotTeamsConnect({
        agentId: run.agentId,
        requestAdminScopes: isAdmin,
        grantScopeTeam: false,
        forceAccountSelection: known.isAccountChoiceRequired || known.wantsAnotherAccount,
      });
      if (run.isStale()) return DROPPED;
      await desktop.openExternal({ url: consentUrl });
      attempt = { run, nonce, adminConsentUrl };
      return { step: { kind: 'connecting', consentUrl } };
    });
    if (attempt) awaitConsent(attempt, isAdmin);
  }

  function awaitConsent(
    { run, nonce, adminConsentUrl }: { run: Run; nonce: string; adminConsentUrl: string | null },
    adminScopes: boolean,
  ): void {
    if (run.isStale()) return;
    const beganAtMs = clock.monotonicNow();
    const settle = (step: Step) => {
      stopWaiting();
      show(step);
    };
    const refused = (result: Parameters<typeof refusedTeamsStep>[0]) =>
      settle(refusedTeamsStep(result, { adminScopes, adminConsentUrl }));
    consentWait = consentPolling.start(async () => {
      // One reading that fails says nothing about the user's answer.
      const state = await readState(run, nonce).catch(report);
      if (run.isStale()) return;
      if (state?.consentResult) return refused(state.consentResult);
      const account = state?.connectedAccount;
      if (state && account) {
        known.lastState = state;
        known.reviewedNonce = nonce;
        known.isAccountChoiceRequired = false;
        known.wantsAnotherAccount = false;
        const tenant = state.ownerTenants.find(({ tenantId }) => tenantId === account.tenantId);
        return settle({ kind: 'review_account', account, tenant: tenant ?? null });
      }
      if (clock.monotonicNow() - beganAtMs >= CONSENT_WAIT_MS) refused('other');
    });
  }

  /** Goes on with what the user was about to do, by the account that they have come back with. */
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

  function forget() {
    stopWaiting();
    stopWatching();
    guard.invalidate();
    running = null;
    known = nothingKnown();
    session.set(null);
  }

  function turnTo(agentId: string | null) {
    if ((session.get()?.agentId ?? null) === agentId) return;
    forget();
    if (agentId === null) return;
    session.set(teamsSessionOf(agentId, { kind: 'idle' }, null, {}));
    void load();
  }

  const turnToViewed = () => turnTo(viewers.at(-1)?.agentId ?? null);

  return {
    session,
    /** Shows a Bot's app until the returned function is called. */
    view(agentId: string): () => void {
      const viewer = { agentId };
      viewers = [...viewers, viewer];
      turnTo(agentId);
      return () => {
        if (!viewers.includes(viewer)) return;
        viewers = viewers.filter((one) => one !== viewer);
        turnToViewed();
      };
    },
    refresh,
    install: () => install(),
    /** Asks once more for what waits for an admin, in case they have decided. */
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
      show({ kind: 'ask_admin_role' });
    },
    /** Leaves what leads to an install, and what has failed. An operation that runs goes on. */
    cancelConnect() {
      const step = stepNow();
      if (!step || !CAN_BE_LEFT.includes(step.kind)) return;
      stopWaiting();
      guard.invalidate();
      running = null;
      known.intent = TO_INSTALL;
      known.reviewedNonce = null;
      known.wantsAnotherAccount = false;
      if (known.lastState) show(teamsIntegrationStepOf(known.lastState));
      else void load();
    },
    reinstall: () => reinstall(),
    uninstall,
    disconnect,
    /** Tries again what has failed. */
    retry() {
      const step = stepNow();
      if (step?.kind !== 'failed') return load();
      switch (step.operation) {
        case 'connect':
          return Promise.resolve(show({ kind: 'ask_admin_role' }));
        case 'install':
          return install();
        case 'reinstall':
          return reinstall();
        case 'uninstall':
          return uninstall();
        case 'load':
        case 'disconnect':
          return load();
      }
    },
    noteWindowFocus: () => void refresh(),
    noteReconnect: () => void refresh(),
    reset: forget,
    /** What was on the screen all along belongs to the new account by now. */
    connect: turnToViewed,
    dispose: forget,
  };
}

export type TeamsAppConnectFlow = ReturnType<typeof createTeamsAppFlow>;

const mayChangeByItself = (step: Step): boolean =>
  isTeamsRestingStep(step) ||
  step.kind === 'installing' ||
  (step.kind === 'failed' && step.operation === 'load');

/** The other side has refused, and would do so again. */
const isLasting = (error: unknown): boolean => error instanceof ClientError && error.failure.retry === null;

/** The state may still speak of the update that was just made. */
function afterUpdate(step: Step, isInReview: boolean): Step {
  if (!isFencedStep(step)) return step;
  if (step.kind === 'update_pending') {
    const installed: Step = { ...step, kind: 'installed' };
    return isInReview ? { ...installed, isUpdateWaitingOnAdmin: true } : installed;
  }
  const {
    needsDefinitionUpdate: _needs,
    isUpdateWaitingOnAdmin: _waits,
    isNewAppVersion: _new,
    ...current
  } = step;
  return isInReview ? { ...current, isUpdateWaitingOnAdmin: true } : current;
}
