import type { SnapshotCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createHostResource } from '../reads/hostReads.ts';
import type { CreditsView } from '../shellActions.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { clientRefusal } from '../transport/failures.ts';
import type { PrepaidWallet } from './prepaid.ts';
import { isServiceRefusal, type PrepaidRefusalReason } from './prepaidRefusal.ts';
import type { UnifiedBilling } from './unifiedBilling.ts';

const FRESH_MS = 30_000;

/** There is no wallet here, and no later attempt will find one. */
export const isWithoutWallet = (refusal: PrepaidRefusalReason): boolean =>
  refusal === 'interactive-only' || refusal === 'not-configured' || refusal === 'not-linked';

/** Another attempt may find it. */
const notRead = (message: string): ClientError =>
  new ClientError(
    {
      code: failureCodes.creditsFailed,
      boundary: 'client',
      retry: { owner: 'unifiedCredits', command: 'refresh' },
    },
    message,
  );

/** Reads the wallet through the prepaid client, anew each time. */
export async function readUnifiedCreditsWallet({
  openPrepaidClient,
}: Pick<UnifiedBilling, 'openPrepaidClient'>): Promise<PrepaidWallet> {
  const state = await openPrepaidClient({ refusalNotice: 'silent' });
  if (state.status === 'ready') {
    try {
      await state.client.invalidateWallet();
      return await state.client.fetchWallet();
    } catch (error) {
      const reason = String(error);
      if (isServiceRefusal(error, ['PERMISSION_DENIED']))
        throw clientRefusal(failureCodes.creditsRefused, reason);
      throw notRead(reason);
    }
  }
  if (state.status !== 'refused') throw notRead(`prepaid-client.${state.status}`);
  const reason = `prepaid-client-refused.${state.refusal}`;
  throw isWithoutWallet(state.refusal) ? clientRefusal(failureCodes.unavailable, reason) : notRead(reason);
}

/** The prepaid credits, as rows and hints show them. */
export interface UnifiedCredits {
  snapshots: SnapshotCell<ReadState<PrepaidWallet>>;
  load(): void;
  refresh(): Promise<void>;
  /** Opens a dialog over the credits, or their page on the web where the window has none or the wallet takes no money. */
  open(view: CreditsView, openInApp: ((view: CreditsView) => void) | undefined): void;
}

export function createUnifiedCredits(
  deps: Pick<ModuleDeps, 'clock' | 'reports'> & {
    read(): Promise<PrepaidWallet>;
    openBillingDashboard(): void;
  },
) {
  const { clock, read, openBillingDashboard } = deps;
  const wallet = createHostResource<PrepaidWallet>(deps, {
    domain: 'usage',
    operation: 'getUnifiedCreditsWallet',
    read,
  });
  let settledAtMs: number | null = null;
  let hasRead = false;
  /** The user has gone to change the wallet: read it again once they are back. */
  let isFocusRefreshArmed = false;

  const stopWatching = wallet.onSettle(({ status }) => {
    if (status === 'ready') settledAtMs = clock.monotonicNow();
  });
  const refresh = async () => {
    hasRead = true;
    await wallet.refresh();
    if (wallet.snapshots.get().status !== 'loading') consumeFocusRefresh();
  };
  const consumeFocusRefresh = (): boolean => {
    if (!isFocusRefreshArmed) return false;
    isFocusRefreshArmed = false;
    void refresh();
    return true;
  };
  const isLoading = () => hasRead && wallet.snapshots.get().status === 'loading';
  const heal = () => {
    const state = wallet.snapshots.get();
    if (!consumeFocusRefresh() && state.status === 'failed' && state.failure.retry) void refresh();
  };

  const reset = () => {
    settledAtMs = null;
    hasRead = false;
    isFocusRefreshArmed = false;
    wallet.reset();
  };

  return {
    snapshots: wallet.snapshots,
    refresh,
    load() {
      if (consumeFocusRefresh() || isLoading()) return;
      const { status } = wallet.snapshots.get();
      const isFresh =
        status === 'ready' && settledAtMs !== null && clock.monotonicNow() - settledAtMs < FRESH_MS;
      if (status !== 'unavailable' && !isFresh) void refresh();
    },
    open(view: CreditsView, openInApp: ((view: CreditsView) => void) | undefined) {
      isFocusRefreshArmed = true;
      settledAtMs = null;
      const isClosed = shownValue(wallet.snapshots.get())?.availability.kind === 'unavailable';
      if (openInApp && !isClosed) openInApp(view);
      else openBillingDashboard();
    },
    ingestWallet(value: PrepaidWallet) {
      hasRead = true;
      wallet.ingest(value);
    },
    noteWalletChanged() {
      if (!hasRead) return;
      isFocusRefreshArmed = true;
      if (!isLoading()) consumeFocusRefresh();
    },
    /** Nobody may take the old wallet's balance for the new one's. */
    noteWalletReplaced() {
      const wasRead = hasRead;
      reset();
      if (wasRead) void refresh();
    },
    noteWindowFocus: heal,
    noteReconnect: heal,
    reset,
    dispose() {
      stopWatching();
      wallet.dispose();
    },
  };
}
