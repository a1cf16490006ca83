import type { AccountAccess } from '../../../contracts/host/accountAccess.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import type { LifecyclePart } from '../lifecycle.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import { useClient } from '../useClient.tsx';

/** What the account may see and do in this app, as its plan and its team have it. */
export interface AccountAccessStore {
  snapshots: CellView<ReadState<AccountAccess>>;
  /** Nothing that listens or speaks is offered. False until it is known. */
  isSpeechHidden(): boolean;
  /** Asks the backend itself. If something has changed, the host tries a refused box again. */
  reread(): Promise<void>;
}

export function createAccountAccessStore(deps: HostReadDeps): {
  store: AccountAccessStore;
  lifecycle: Exclude<LifecyclePart, () => void>;
  noteTeamChanged(): void;
} {
  const { desktop } = deps;
  // Otherwise the host answers from what it has read a short while ago.
  let isFreshWanted = false;
  const access = createHostResource<AccountAccess>(deps, {
    domain: 'account',
    operation: 'getTambAccess',
    quietRevalidation: { isSameValue: structuralEquals },
    failurePolicy: 'keep-value',
    async read() {
      const isFresh = isFreshWanted;
      isFreshWanted = false;
      return isFresh ? desktop.getTambAccessFresh() : desktop.getTambAccess();
    },
  });
  return {
    store: {
      snapshots: access.snapshots,
      isSpeechHidden: () => shownValue(access.snapshots.get())?.speechUiHidden === true,
      reread() {
        isFreshWanted = true;
        return access.refresh();
      },
    },
    lifecycle: {
      connect: () => void access.load(),
      noteReconnect: () => void access.heal(),
      noteWindowFocus: () => void access.refresh(),
      reset: access.reset,
      dispose: access.dispose,
    },
    noteTeamChanged: () => void access.refresh(),
  };
}

/** One of the flags, which holds only once it is known. */
export const useAccessFlag = (
  flag: 'speechUiHidden' | 'orvoConnectorsOnly' | 'privacyDisclaimerRequired',
): boolean =>
  useStoreSelector(useClient().accountAccess.snapshots, (state) => shownValue(state)?.[flag] === true);
