import type { CommerceCredential, Wallet } from '../../../contracts/host/prepaid.ts';
import type { Handle } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createSingleFlight } from '../../../foundation/resources/singleFlight.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { vettedBillingLink, withVettedBillingLinks } from './billingLinks.ts';
import { createCommerceCredentialMinter } from './commerceCredentials.ts';
import { hostOwnedPrepaidSettings } from './hostOwnedSettings.ts';
import { matchTopUpPurchase, settledPurchaseIds } from './matchTopUpPurchase.ts';
import { createOpenPurchases } from './openPurchases.ts';
import type { CommerceRuntime, Money, PrepaidClient, PrepaidEdge, PrepaidWallet } from './prepaid.ts';
import { PrepaidClientRefusal, type PrepaidRefusalReason } from './prepaidRefusal.ts';
import {
  fateOf,
  type PurchaseRecord,
  type TopUpProgress,
  withoutDoubleCharges,
  withFreshBearer,
  withOneTopUpAtATime,
  withTopUpProgress,
} from './topUps.ts';

/** How often an unconfirmed charge is checked while the user stays in the window. */
const RECHECK_MS = 15_000;

export type PrepaidClientState =
  | { status: 'idle' | 'loading' | 'failed' }
  | { status: 'ready'; client: PrepaidClient }
  | { status: 'refused'; refusal: PrepaidRefusalReason };

export type BillingNotice = { sequence: number } & (
  | { kind: 'unavailable'; refusal: PrepaidRefusalReason }
  /** Purchases that ended outside of a dialog: in the browser, or long after they were begun. */
  | { kind: 'credits-purchased' | 'purchase-failed'; amount: Money }
);
type NewNotice = BillingNotice extends infer One
  ? One extends unknown
    ? Omit<One, 'sequence'>
    : never
  : never;

export interface DevScenario {
  edge: PrepaidEdge;
  hasUnifiedBilling: boolean;
}

export interface UnifiedBilling {
  /** The way to the wallet; another account or team begins with none. */
  prepaidClient: CellView<PrepaidClientState>;
  /** Rises whenever another wallet takes this one's place. */
  walletGeneration: CellView<number>;
  /** `silent`: the caller itself says that there is no wallet. */
  openPrepaidClient(options?: { refusalNotice?: 'toast' | 'silent' }): Promise<PrepaidClientState>;
  notice: CellView<BillingNotice | null>;
  dismissNotice(): void;
  /** Puts a wallet in memory in the place of the real one. */
  setDevScenario(scenario: DevScenario | null): void;
}

export interface UnifiedBillingDeps
  extends Pick<ModuleDeps, 'desktop' | 'clock' | 'session' | 'registry' | 'loadCommerceRuntime'> {
  /** Hears of a wallet that was just read, that something in it was changed, or that another one has replaced it. */
  noteWallet(news: PrepaidWallet | 'changed' | 'replaced'): void;
}

/** The host may have let go of the account before this page hears of it. */
const isAccountChange = (error: unknown) =>
  error instanceof PrepaidClientRefusal
    ? error.refusal === 'signed-out'
    : error instanceof ClientError && error.failure.code === failureCodes.accountChanged;

const keyOf = (wallet: Wallet): string => (wallet.kind === 'team' ? `team-${wallet.teamId}` : 'personal');
const isSameWallet = (a: CommerceCredential, b: CommerceCredential): boolean =>
  keyOf(a.wallet) === keyOf(b.wallet) && a.accountScope === b.accountScope;

/** All that belongs to the open wallet, and goes with it. */
const nothingOfWallet = () => ({
  key: null as string | null,
  /** Whether the user is to hear of it if there is no wallet. */
  isNoticeArmed: false,
  isToppingUp: false,
  /** Purchases that have been told of. */
  claimedIds: new Set<string>(),
  recheck: undefined as Handle | undefined,
});

export function createUnifiedBilling(deps: UnifiedBillingDeps) {
  const { desktop, clock, session, registry, loadCommerceRuntime, noteWallet } = deps;
  const { isDev } = desktop.initialEnvironment;
  const credentials = createCommerceCredentialMinter({ mint: () => desktop.mintQuavCommerceBearer(), clock });
  const purchases = createOpenPurchases(registry);
  const prepaidClient = createCell<PrepaidClientState>({ status: 'idle' }, { name: 'prepaid-client' });
  const notice = createCell<BillingNotice | null>(null, { name: 'billing-notice' });
  const devScenario = createCell<DevScenario | null>(null, { name: 'billing-dev-scenario' });
  const generation = createCell(0, { name: 'wallet-generation' });
  let noticeCount = 0;
  let ofWallet = nothingOfWallet();
  let isDisposed = false;

  const report = (error: unknown, level: 'error' | 'warning' = 'error') => {
    if (!isAccountChange(error)) captureError(error, { area: 'payments', level });
  };
  const reportWarning = (error: unknown) => report(error, 'warning');
  const tell = (next: NewNotice) => notice.set({ ...next, sequence: ++noticeCount });
  const tellEnd: PurchaseRecord['tellEnd'] = ({ kind, amount }, fate) => {
    if (fate.kind === 'succeeded') tell({ kind: 'credits-purchased', amount });
    // Nobody is told of a checkout that they left.
    else if (kind === 'charge' || fate.kind === 'failed') tell({ kind: 'purchase-failed', amount });
  };
  const currentClient = () => {
    const state = prepaidClient.get();
    return state.status === 'ready' ? state.client : null;
  };
  const readAfresh = async (client: PrepaidClient) => {
    await client.invalidateWallet();
    return client.fetchWallet();
  };

  /** Whatever was begun for the wallet is over: its calls are refused, and what they bring is dropped. */
  const leaveWallet = () => {
    generation.update((before) => before + 1);
    credentials.reset();
    flight.supersede();
    checking.supersede();
    currentClient()?.dispose();
    prepaidClient.set({ status: 'idle' });
    ofWallet.recheck?.dispose();
    ofWallet = nothingOfWallet();
  };

  const claim = async (slot: string, rowId: string) => {
    ofWallet.claimedIds.add(rowId);
    await purchases.noteTold(slot, rowId);
  };

  const openRealEdge = async (runtime: CommerceRuntime, isCurrent: () => boolean): Promise<PrepaidEdge> => {
    const slot = session.accountSlot.get();
    // Screens that are about to go still ask after a sign-out.
    if (slot === null) throw new PrepaidClientRefusal('signed-out', null);
    const first = await credentials.credential();
    if (!isCurrent()) throw new PrepaidClientRefusal('signed-out', 'account_changed');
    const wallet = keyOf(first.wallet);
    ofWallet.key = wallet;
    const service = runtime.createQuavPrepaidEdge({
      baseUrl: first.edgeBaseUrl,
      async getBearer() {
        if (!isCurrent()) throw new PrepaidClientRefusal('signed-out', 'account_changed');
        const credential = await credentials.credential();
        if (isCurrent() && isSameWallet(credential, first)) return credential.token;
        if (isCurrent()) noteWalletChanged();
        throw new PrepaidClientRefusal('signed-out', 'wallet_changed');
      },
    });
    const noteWritten = () => noteWallet('changed');
    const certain = withoutDoubleCharges(withFreshBearer(service, credentials.reset), {
      purchases,
      slot,
      wallet,
      claimedIds: ofWallet.claimedIds,
      claim: (rowId) => void claim(slot, rowId).catch(reportWarning),
      tellEnd,
      clock,
      isCurrent,
    });
    const settings = hostOwnedPrepaidSettings({
      desktop,
      target: { wallet: first.wallet, expectedAccountScope: first.accountScope },
      mappings: runtime,
      isCurrent,
      noteWritten,
    });
    const partner: PrepaidEdge = {
      ...certain,
      setAutoTopUpRule: (rule) => certain.setAutoTopUpRule(rule).finally(noteWritten),
    };
    return runtime.withMivrenOwnedSettings(partner, settings, clock);
  };

  const flight = createSingleFlight<PrepaidClientState | null>({
    async read() {
      const own = generation.get();
      const isCurrent = () => own === generation.get() && !isDisposed;
      try {
        if (!loadCommerceRuntime) throw new Error('This window has no commerce kit');
        const runtime = await loadCommerceRuntime();
        const edge = devScenario.get()?.edge ?? (await openRealEdge(runtime, isCurrent));
        if (!isCurrent()) return null;
        const vetted = withVettedBillingLinks(
          edge,
          (link) => vettedBillingLink(link, { isDev }),
          (kind) => captureError(new Error(`A billing link was refused: ${kind}`), { area: 'payments' }),
        );
        const followed = withTopUpProgress(vetted, (event) => {
          if (isCurrent()) void followTopUp(event, isCurrent).catch((error: unknown) => report(error));
        });
        return {
          status: 'ready',
          client: runtime.createPrepaidClient({ edge: withOneTopUpAtATime(followed) }),
        };
      } catch (error) {
        if (error instanceof PrepaidClientRefusal) return { status: 'refused', refusal: error.refusal };
        if (isAccountChange(error)) return { status: 'refused', refusal: 'signed-out' };
        report(error);
        return { status: 'failed' };
      }
    },
    install(state) {
      if (!state) return;
      prepaidClient.set(state);
      const wasArmed = ofWallet.isNoticeArmed;
      ofWallet.isNoticeArmed = false;
      if (state.status === 'ready') {
        if (notice.get()?.kind === 'unavailable') notice.set(null);
      } else if (wasArmed) {
        tell({ kind: 'unavailable', refusal: state.status === 'refused' ? state.refusal : 'failed' });
      }
    },
  });

  const openPrepaidClient: UnifiedBilling['openPrepaidClient'] = async ({ refusalNotice = 'toast' } = {}) => {
    if (isDisposed || currentClient()) return prepaidClient.get();
    const own = generation.get();
    if (prepaidClient.get().status !== 'loading') prepaidClient.set({ status: 'loading' });
    if (refusalNotice === 'toast') ofWallet.isNoticeArmed = true;
    await flight.run();
    if (own !== generation.get()) return { status: 'idle' };
    if (prepaidClient.get().status === 'loading') prepaidClient.set({ status: 'idle' });
    return prepaidClient.get();
  };

  const endTopUp = () => {
    ofWallet.isToppingUp = false;
  };
  const followTopUp = async (event: TopUpProgress, isCurrent: () => boolean): Promise<void> => {
    if (event.kind === 'handoff') return noteCheckout(event.amount);
    if (event.kind !== 'outcome') {
      ofWallet.isToppingUp = event.kind === 'started';
      return;
    }
    const { outcome } = event;
    switch (outcome.kind) {
      case 'succeeded':
        return claimPurchase(outcome.amount, isCurrent);
      case 'processing':
        endTopUp();
        return scheduleRecheck();
      case 'invoice': {
        endTopUp();
        const url = vettedBillingLink(outcome.invoiceUrl, { isDev });
        if (url !== null) await openOutside(url);
        return scheduleRecheck();
      }
      case 'failed': {
        endTopUp();
        const client = currentClient();
        if (client) noteWallet(await readAfresh(client));
      }
    }
  };

  const openOutside = async (url: string) => {
    try {
      await desktop.openExternal({ url });
    } catch (error) {
      if (!(error instanceof ClientError)) throw error;
      captureError(error, { area: 'payments', level: 'warning' });
    }
  };

  /** The purchase has been told of, and must not be taken for another that is still open. */
  const claimPurchase = async (amount: Money, isCurrent: () => boolean) => {
    const client = currentClient();
    const known = client?.peekWallet();
    try {
      if (!client) return;
      const wallet = await readAfresh(client);
      if (!isCurrent()) return;
      const knownIds = known ? settledPurchaseIds(known, amount) : [];
      const match = matchTopUpPurchase(wallet, { amount, knownIds, claimedIds: ofWallet.claimedIds });
      noteWallet(wallet);
      const slot = session.accountSlot.get();
      if (match.kind === 'succeeded' && slot !== null) await claim(slot, match.id);
    } finally {
      if (isCurrent()) endTopUp();
    }
  };

  /** The user pays in the browser, perhaps. */
  const noteCheckout = async (amount: Money) => {
    const slot = session.accountSlot.get();
    const wallet = currentClient()?.peekWallet();
    if (slot === null || ofWallet.key === null || !wallet) return;
    await purchases.put(slot, {
      id: crypto.randomUUID(),
      kind: 'checkout',
      wallet: ofWallet.key,
      amount,
      knownIds: settledPurchaseIds(wallet, amount),
      startedAtMs: clock.now(),
    });
  };

  const checkPurchases = async () => {
    const slot = session.accountSlot.get();
    // A pop-out leaves the news to the main window.
    if (slot === null || ofWallet.isToppingUp || desktop.popoutAgentId !== null) return;
    const own = generation.get();
    const isLate = () => own !== generation.get() || isDisposed || ofWallet.isToppingUp;
    const open = await purchases.list(slot);
    if (isLate() || open.length === 0) return;
    const state = await openPrepaidClient({ refusalNotice: 'silent' });
    if (state.status !== 'ready' || isLate()) return;
    const wallet = await readAfresh(state.client);
    let isAwaited = false;
    for (const purchase of open.filter((one) => one.wallet === ofWallet.key)) {
      if (isLate()) return;
      const fate = fateOf(purchase, wallet, { claimedIds: ofWallet.claimedIds, nowMs: clock.now() });
      if (fate.kind === 'waiting') {
        isAwaited ||= purchase.kind === 'charge';
        continue;
      }
      tellEnd(purchase, fate);
      const removed = purchases.remove(slot, purchase.id);
      if (fate.kind === 'succeeded') await claim(slot, fate.id);
      await removed;
    }
    if (isLate()) return;
    noteWallet(wallet);
    if (isAwaited) scheduleRecheck();
  };
  // Without a network, the next focus or reconnect looks again.
  const checking = createSingleFlight({
    read: checkPurchases,
    install() {},
    installFailure: reportWarning,
  });
  const checkQuietly = () => void checking.run();
  const scheduleRecheck = () => {
    ofWallet.recheck?.dispose();
    ofWallet.recheck = createDelayPolicy({ name: 'unified-billing-recheck', delayMs: RECHECK_MS, clock }).arm(
      checkQuietly,
    );
  };

  const noteWalletChanged = () => {
    leaveWallet();
    noteWallet('replaced');
    checkQuietly();
  };

  const members: UnifiedBilling = {
    prepaidClient,
    walletGeneration: generation,
    openPrepaidClient,
    notice,
    dismissNotice: () => notice.set(null),
    setDevScenario(scenario) {
      devScenario.set(scenario);
      noteWalletChanged();
    },
  };
  return {
    members,
    devScenario: devScenario as CellView<DevScenario | null>,
    noteWalletChanged,
    connect: checkQuietly,
    noteReconnect: checkQuietly,
    checkPurchases: checkQuietly,
    reset() {
      leaveWallet();
      notice.set(null);
    },
    dispose() {
      leaveWallet();
      isDisposed = true;
      flight.dispose();
      checking.dispose();
    },
  };
}
