import type { TermsRecord } from '../../../contracts/host/accountAccess.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

export interface TermsState {
  kind: 'unknown' | 'unseen' | 'marking' | 'seen';
}

export interface TermsStore {
  snapshots: CellView<TermsState>;
  bindAuth(accountSlot: string | null): void;
  markSeen(): Promise<void>;
  dispose(): void;
}

export function createTermsStore(
  desktop: Pick<DesktopClient, 'getOrvoBotTermsRecord' | 'markOrvoBotTermsSeen'>,
): TermsStore {
  const state = createCell<TermsState>({ kind: 'unknown' }, { name: 'terms' });
  const attempts = createStaleGuard();
  let bound: string | null = null;

  const ask = async (call: () => Promise<TermsRecord>, onFailure: TermsState) => {
    const isStale = attempts.supersede();
    try {
      const { seenAtMs } = await call();
      if (!isStale()) state.set({ kind: seenAtMs === null ? 'unseen' : 'seen' });
    } catch (error) {
      if (isStale()) return;
      captureError(error, { area: 'terms', level: 'warning' });
      state.set(onFailure);
    }
  };

  return {
    snapshots: state,
    bindAuth(accountSlot) {
      if (accountSlot === bound) return;
      bound = accountSlot;
      attempts.invalidate();
      state.set({ kind: 'unknown' });
      if (bound !== null) void ask(() => desktop.getOrvoBotTermsRecord(), state.get());
    },
    async markSeen() {
      const before = state.get();
      if (bound === null || before.kind === 'seen' || before.kind === 'marking') return;
      state.set({ kind: 'marking' });
      await ask(() => desktop.markOrvoBotTermsSeen(), before);
    },
    dispose() {
      bound = null;
      attempts.invalidate();
    },
  };
}
