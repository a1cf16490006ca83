import { type Clock, realClock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../../foundation/timing/deadline.ts';
import { isKeyOf } from '../../../foundation/validate/records.ts';
import type { AuthStatus } from '../../../contracts/host/authStatus.ts';
import type { PageExperiments } from '../../../contracts/host/experiments.ts';
import type { BackendAccess, FeatureGates } from '../backend/backendAccess.ts';
import { readBootstrapCache, writeBootstrapCache } from './bootstrapCache.ts';
import { decodeBootstrap, EMPTY_CONFIG } from './bootstrapDocument.ts';
import { fetchExperimentsBootstrap, type LogProblem } from './bootstrapFetch.ts';
import { createBootstrapRefresh } from './bootstrapRefresh.ts';
import type { CacheFiles } from './cacheFiles.ts';
import { createEvaluationClient, type EvaluationClient, type EvaluationOptions } from './evaluationClient.ts';
import { createExposureLog, type SendExposures } from './exposureLog.ts';
import {
  createExperimentOverrides,
  createFlagOverrides,
  type ExperimentCommand,
  type FlagCommand,
} from './overrides.ts';
import { createValueReader, type ValueReader } from './readValues.ts';
import { EXPERIMENTS_REGISTRY, type ExperimentName, type ExperimentParams } from './registry.ts';
import { computeSnapshot, rendererExperimentsSnapshot } from './snapshots.ts';

export interface ExperimentsOptions {
  access: BackendAccess;
  files: CacheFiles;
  /** Developers may set values of their own. */
  isDevBuild: boolean;
  featureGateOverrides?: ReadonlyMap<string, boolean>;
  dynamicConfigOverrides?: string;
  groupChatDiscouragementExperimentOverride?: string;
  /** Null where nothing may be logged. */
  sendExposures: SendExposures | null;
  clock?: Clock;
  log?: LogProblem;
}

/** The host's one source of feature gates, experiments and what else is decided outside of the app. */
export interface ExperimentsService extends ValueReader, FeatureGates {
  /** Adopts what the last run knew, then asks the backend. */
  start(): void;
  /** Values of the last account may stay in force for a moment, but none that would do harm. */
  noteAuthStatus(status: AuthStatus): void;
  /** The backend decides for the user as a member of that team. Its last word holds until the new one comes. */
  noteTeamChanged(): void;
  /** True until the backend has answered for the signed-in account. */
  isAuthenticatedBootstrapPending(): boolean;
  /** Unknown until the backend has answered in this run. */
  getValuesAgeMs(): number | undefined;
  getExperiment<Name extends ExperimentName>(name: Name, options?: EvaluationOptions): ExperimentParams<Name>;
  /** Answers whether an exposure was logged. */
  logExperimentExposure(name: ExperimentName): boolean;
  /** Resolves once the backend has answered in this run, or when waiting is of no more use. */
  whenReady(timeoutMs?: number): Promise<void>;
  /** Resolves soon, with or without values for the signed-in account, which may still be those of the last run. */
  whenOfAccount(): Promise<void>;
  /** False when no user is known by then. */
  waitForHydratedStatsigUserId(timeoutMs?: number): Promise<boolean>;
  getRendererSnapshot(): PageExperiments;
  applyFeatureFlagOverrideCommand(command: FlagCommand): void;
  applyExperimentOverrideCommand(command: ExperimentCommand): void;
  refresh(): Promise<void>;
  dispose(): Promise<void>;
}

interface Hydrated {
  config: string;
  userId: string | null;
  accountScope: string | null;
  client: EvaluationClient;
}

const POLL_MS = { development: 60_000, packaged: 10 * 60_000 };
const READY_TIMEOUT_MS = 10_000;
/** A window waits for an account's gates only so that its lists needn't move at once. Nothing else depends on it. */
const SHOWN_TIMEOUT_MS = 3000;

const reportProblem: LogProblem = (kind, error) =>
  reportDesktopEdgeFailure('experiments', kind.replaceAll('_', '-'), error);

const scopeOf = (authId: string | null) => authId && accountScopeOfPrincipal({ principal: authId });

export function createExperimentsService(options: ExperimentsOptions): ExperimentsService {
  const { access, files, isDevBuild, clock = realClock, log = reportProblem } = options;
  const registry = EXPERIMENTS_REGISTRY;
  const exposures = createExposureLog(options.sendExposures, { clock });
  const flagOverrides = createFlagOverrides(registry.FLAGS, { files, isAllowed: isDevBuild, log });
  const experimentOverrides = createExperimentOverrides((name) => isKeyOf(registry.EXPERIMENTS, name));

  let hydrated: Hydrated | null = null;
  /** What was last decided in this run for each account, so that nobody who comes back waits for it. */
  const decided = new Map<string | null, Hydrated>();
  let saved: Pick<Hydrated, 'config' | 'accountScope'> | null = null;
  let saving = Promise.resolve();
  let isLive = false;
  let answeredAt: number | undefined;
  let account: { slot: string | null; isVeltamordUser: boolean } = { slot: null, isVeltamordUser: false };

  const isOf = (authId: string | null) => hydrated?.accountScope === scopeOf(authId);
  const isOfAccount = () => account.slot !== null && isOf(account.slot);
  /** Also null while the values are those of another account. */
  const evaluationUser = () => (isOfAccount() ? (hydrated?.userId ?? null) : null);
  const isAuthenticatedBootstrapPending = () => !isLive || !isOfAccount();

  const values = createValueReader({
    registry,
    client: () => hydrated?.client ?? null,
    isOfAccount,
    isAuthenticatedBootstrapPending,
    flagOverrides,
    experimentOverrides,
    environment: {
      gates: (isDevBuild && options.featureGateOverrides) || new Map(),
      configs: isDevBuild ? options.dynamicConfigOverrides : undefined,
    },
    log,
  });

  const getGroupChatDiscouragementPolicy = () => {
    if (isDevBuild && options.groupChatDiscouragementExperimentOverride)
      return options.groupChatDiscouragementExperimentOverride;
    const reading = values.readExperiment('tamb_group_chat_discouragement', { disableExposureLog: true });
    return evaluationUser() !== null && reading?.groupName ? reading.value.policy : undefined;
  };
  const readSnapshot = () =>
    computeSnapshot({
      registry,
      values,
      flagOverrides,
      experimentOverrides,
      account: isOfAccount() ? account : { ...account, slot: null },
      isLive,
      isInitialized: hydrated !== null,
      hasAuthenticatedBootstrap: !isAuthenticatedBootstrapPending(),
      groupChatDiscouragementPolicy: getGroupChatDiscouragementPolicy(),
      allowsOverrides: isDevBuild,
    });
  const snapshot = createCell(readSnapshot());
  const recompute = () => snapshot.set(readSnapshot());

  /** An empty config only says that nothing is decided yet, so the last values stay. */
  const hydrate = (config: string, accountScope: string | null) => {
    if (config === EMPTY_CONFIG) return;
    if (config === hydrated?.config && accountScope === hydrated.accountScope) return;
    const evaluations = decodeBootstrap(config);
    const { userId } = evaluations;
    hydrated = { config, userId, accountScope, client: createEvaluationClient(evaluations, exposures) };
    if (userId === null) return;
    exposures.add({ kind: 'hydrated', name: 'tamb_experiments_hydrated', value: true, userId });
    void exposures.flush();
  };
  const saveWhenNew = () => {
    if (!hydrated) return;
    const { config, userId, accountScope } = hydrated;
    if (config === saved?.config && accountScope === saved.accountScope) return;
    saved = hydrated;
    saving = writeBootstrapCache(files, { config, userId, accountScope, fetchedAtMs: clock.now() }).catch(
      (error: unknown) => {
        saved = null;
        log('bootstrap_cache_write_failed', error);
      },
    );
  };

  const bootstraps = createBootstrapRefresh({
    fetch: (signal) => fetchExperimentsBootstrap(access, { signal, log }),
    apply(config, accountScope) {
      // The account's token was out of reach. Values for strangers would take its features away, and some of these
      // decide whose conversation a message goes to.
      if (accountScope === null && account.slot !== null)
        throw new Error('The backend answered as if nobody were signed in');
      hydrate(config, accountScope);
      if (hydrated) decided.set(hydrated.accountScope, hydrated);
      isLive = true;
      answeredAt = clock.monotonicNow();
      saveWhenNew();
      recompute();
    },
    pollIntervalMs: isDevBuild ? POLL_MS.development : POLL_MS.packaged,
    clock,
    log,
  });

  /** A wait that reaches its deadline has simply ended. */
  const within = async (name: string, timeoutMs: number, wait: () => Promise<void>) => {
    try {
      await createDeadlinePolicy({ name, timeoutMs, clock }).run(wait);
    } catch (error) {
      if (!(error instanceof DeadlineExceededError)) throw error;
    }
  };
  const whenAsked = async (isKnown: () => boolean, timeoutMs = READY_TIMEOUT_MS) => {
    const wait = async () => {
      let awaited: Promise<void> | null = null;
      while (!isKnown() && bootstraps.inFlight() !== awaited) {
        awaited = bootstraps.inFlight();
        await awaited;
      }
    };
    if (isKnown()) return;
    if (timeoutMs > 0) await within('tamb-experiments-gate-ready', timeoutMs, wait);
    else await wait();
  };
  const disposal = Promise.withResolvers<void>();

  return {
    ...values,
    start() {
      const cached = readBootstrapCache(files, log);
      if (cached) {
        saved = cached;
        try {
          hydrate(cached.config, cached.accountScope);
        } catch (error) {
          log('bootstrap_cache_hydrate_failed', error);
        }
        recompute();
      }
      bootstraps.start();
    },
    noteAuthStatus(status) {
      if (status.kind === 'logging-in') return;
      const { authId = null, isVeltamordUser = false } = status.kind === 'logged-in' ? status : {};
      const isChanged = account.slot !== authId;
      const isAnswered = isLive && isOf(authId);
      if (isChanged) exposures.drop();
      account = { slot: authId, isVeltamordUser };
      if (isChanged && !isAnswered) {
        hydrated = decided.get(scopeOf(authId)) ?? hydrated;
        isLive = false;
      }
      recompute();
      // An answer still under way for the last account mustn't replace what is known of this one.
      if (isChanged && (!isAnswered || bootstraps.inFlight())) bootstraps.restart();
    },
    noteTeamChanged: bootstraps.restart,
    isAuthenticatedBootstrapPending,
    getValuesAgeMs: () => (answeredAt === undefined ? undefined : clock.monotonicNow() - answeredAt),
    getExperiment: (name, how) =>
      values.readExperiment(name, how)?.value ?? registry.EXPERIMENTS[name].fallbackValues,
    logExperimentExposure(name) {
      if (evaluationUser() === null || experimentOverrides.read(name)) return false;
      if (!values.readExperiment(name, { disableExposureLog: true })) return false;
      values.readExperiment(name);
      void exposures.flush();
      return true;
    },
    whenReady: (timeoutMs) => whenAsked(() => isLive, timeoutMs),
    whenOfAccount: () => whenAsked(() => account.slot === null || isOfAccount(), SHOWN_TIMEOUT_MS),
    async waitForHydratedStatsigUserId(timeoutMs = 60_000) {
      const known = Promise.withResolvers<void>();
      const look = () => {
        if (evaluationUser() !== null) known.resolve();
      };
      const stop = snapshot.subscribe(look);
      look();
      await within('tamb-experiments-hydrated-user', timeoutMs, () =>
        Promise.race([known.promise, disposal.promise]),
      );
      stop();
      return evaluationUser() !== null;
    },
    getRendererSnapshot: () => rendererExperimentsSnapshot(snapshot.get()),
    subscribe: snapshot.subscribe,
    applyFeatureFlagOverrideCommand(command) {
      flagOverrides.apply(command);
      recompute();
    },
    applyExperimentOverrideCommand(command) {
      if (isDevBuild && experimentOverrides.apply(command)) recompute();
    },
    refresh: bootstraps.refresh,
    async dispose() {
      disposal.resolve();
      await bootstraps.dispose();
      await Promise.all([saving, flagOverrides.written(), exposures.flush()]);
    },
  };
}
