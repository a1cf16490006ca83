import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import type {
  CredentialConnectFailure,
  CredentialMintReadiness,
  CredentialsState,
  OnePasswordItem,
} from '../../../../contracts/host/onePassword.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { createStaleGuard } from '../../../../foundation/tasks/staleGuard.ts';
import type { ModuleDeps } from '../../clientModule.ts';
import { createHostResource, refreshIfRead } from '../../reads/hostReads.ts';
import { createOnePasswordDecisionWatch } from './decisionWatch.ts';

/** How logging in at 1Password stands. */
export type OAuthAttempt =
  | { kind: 'idle' }
  | { kind: 'connecting' }
  /** Nothing was connected. `detail` is for the user. */
  | { kind: 'failed'; code: CredentialConnectFailure; detail?: string | undefined };

export type ConnectionStatus = 'connected' | 'needs-reconnect' | 'not-connected';

const isUsable = ({ kind, needsReconnect, lifecycle }: CredentialsState['connections'][number]): boolean =>
  kind === 'official' ? !needsReconnect : lifecycle !== 'expired' && lifecycle !== 'provider-rejected';

export const connectionStatusOf = ({ connections }: CredentialsState): ConnectionStatus => {
  if (connections.some(isUsable)) return 'connected';
  return connections.length > 0 ? 'needs-reconnect' : 'not-connected';
};

/** The login that a Bot's request names. */
export const itemNamed = (
  state: CredentialsState | undefined,
  credentialId: string,
): OnePasswordItem | undefined => state?.items.find((item) => item.credentialId === credentialId);

type Deps = Pick<ModuleDeps, 'desktop' | 'clock' | 'reports'>;

/** What the account has at 1Password. Tokens pass through, and stay nowhere. */
export function createCredentialsStore(deps: Deps) {
  const { desktop, clock } = deps;
  const state = createHostResource<CredentialsState>(deps, {
    domain: 'credentials',
    operation: 'getCredentialsState',
    read: () => desktop.getCredentialsState(),
    quietRevalidation: { isSameValue: structuralEquals },
  });
  const readiness = createHostResource<CredentialMintReadiness>(deps, {
    domain: 'credentials',
    operation: 'detectCredentialMint',
    read: () => desktop.detectCredentialMint(),
    freshMs: 0,
  });
  const attempt = createCell<OAuthAttempt>({ kind: 'idle' }, { name: 'onepassword-login' });
  const logins = createStaleGuard();
  const watch = createOnePasswordDecisionWatch({
    desktop,
    clock,
    subscribeWindowFocus: (listener) => desktop.subscribe({ 'window-focus': listener }),
  });
  const stopListening = desktop.subscribe({ 'credentials-changed': () => refreshIfRead(state) });

  return {
    snapshots: state.snapshots,
    load: state.load,
    refresh: state.refresh,
    sync: () => state.write(() => desktop.syncCredentialProvider()),
    disconnect: (connectionId: string) =>
      state.write(() => desktop.disconnectCredentialProvider({ connectionId })),
    setPreviousIntegration: (usePreviousIntegration: boolean) =>
      state.write(() => desktop.setOnePasswordPreviousIntegration({ usePreviousIntegration })),

    oauthAttemptSnapshots: attempt,
    async connectOAuth(connectionId?: string): Promise<void> {
      const isStale = logins.supersede();
      attempt.set({ kind: 'connecting' });
      const outcome = await desktop
        .connectCredentialProviderOAuth(connectionId === undefined ? {} : { connectionId })
        .catch(() => ({ ok: false, code: 'unavailable' }) as const);
      if (outcome.ok) await state.refresh();
      // One that was begun since is still under way.
      if (isStale()) return;
      attempt.set(outcome.ok ? { kind: 'idle' } : { ...outcome, kind: 'failed' });
    },
    cancelOAuth: () => desktop.cancelCredentialProviderOAuth(),

    readinessSnapshots: readiness.snapshots,
    refreshReadiness: readiness.refresh,
    startMint: (wish: ArgsOf<'startCredentialMint'>) => desktop.startCredentialMint(wish),
    previewMove: (connectionId: string) => desktop.previewCredentialVaultMove({ connectionId }),
    moveItem: (item: ArgsOf<'moveCredentialVaultItem'>) => desktop.moveCredentialVaultItem(item),

    approve: (request: ArgsOf<'approveCredentialRequest'>) => desktop.approveCredentialRequest(request),
    deny: (request: ArgsOf<'denyCredentialRequest'>) => desktop.denyCredentialRequest(request),
    isOnePasswordAppInstalled: () => desktop.isOnePasswordAppInstalled(),
    approveOnePasswordInBrowser: (request: ArgsOf<'approveOnePasswordInBrowser'>) =>
      desktop.approveOnePasswordInBrowser(request),
    nudgeOnePasswordDecision: watch.nudge,
    followOnePasswordDecision: watch.watch,

    noteReconnect: () => void state.heal(),
    reset() {
      state.reset();
      readiness.reset();
      attempt.set({ kind: 'idle' });
      watch.dispose();
    },
    dispose() {
      stopListening();
      state.dispose();
      readiness.dispose();
      watch.dispose();
    },
  };
}
