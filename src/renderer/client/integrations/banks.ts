import type { AuthCompletion } from '../../../contracts/host/connectors.ts';
import type { FinanceOverview } from '../../../contracts/host/finance.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createHostResource } from '../reads/hostReads.ts';

/** The state of linking a bank, which happens on a page in the browser. */
export type BankLink =
  | { status: 'idle' | 'opening' | 'waiting' }
  /** Nothing was linked; `detail` says why, where that is known. */
  | { status: 'failed'; detail?: string };

type Deps = Pick<ModuleDeps, 'desktop' | 'clock' | 'reports' | 'session'>;

/** The host settles a link under this name, as if it were a server. */
const FINANCE = 'finance';

interface LinkOptions {
  isRepair?: boolean;
  /** Where in the app it begins. */
  origin?: Omit<ArgsOf<'startFinanceLink'>, 'repairLinkedBank'>;
}

const ON_ITS_PAGE: LinkOptions['origin'] = { entryPoint: 'plugin_detail' };

export function createBanksStore(deps: Deps) {
  const { desktop, session } = deps;
  const { snapshots, load, refresh, heal, reset, dispose } = createHostResource<FinanceOverview>(deps, {
    domain: 'connectors',
    operation: 'getFinanceOverview',
    read: () => desktop.getFinanceOverview(),
    quietRevalidation: { isSameValue: structuralEquals },
  });
  const link = createCell<BankLink>({ status: 'idle' }, { name: 'bank-link' });

  const takeCompletion = ({ serverId, outcome, ...completion }: AuthCompletion) => {
    if (serverId !== FINANCE) return;
    const detail = 'failureDetail' in completion ? completion.failureDetail : undefined;
    link.set(outcome === 'cancelled' ? { status: 'failed', ...(detail && { detail }) } : { status: 'idle' });
    if (snapshots.get().status !== 'loading') void refresh();
  };
  const stopListening = desktop.subscribe({ 'mcp-auth-settled': takeCompletion });

  return {
    snapshots,
    load,
    refresh: () => void refresh(),
    link,
    /** `isRepair`: a bank that is linked wants the user to sign in again. */
    async startLink({ isRepair = false, origin = ON_ITS_PAGE }: LinkOptions = {}) {
      const account = session.accountScope();
      link.set({ status: 'opening' });
      try {
        const { authorizationUrl: url } = await desktop.startFinanceLink({
          ...origin,
          repairLinkedBank: isRepair,
        });
        if (account.aborted) return;
        await desktop.openExternal({ url });
        // The page may have been quicker.
        if (!account.aborted) link.update((now) => (now.status === 'opening' ? { status: 'waiting' } : now));
      } catch {
        if (!account.aborted) link.set({ status: 'failed' });
      }
    },
    async unlink(connectionId: string) {
      await desktop.deleteFinanceConnection({ connectionId });
      await refresh();
    },
    noteReconnect: heal,
    reset() {
      link.set({ status: 'idle' });
      reset();
    },
    dispose() {
      stopListening();
      dispose();
    },
  };
}
