import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import type { OnePasswordConnection } from '../../../../contracts/host/onePassword.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { useAction } from '../../actions/useAction.ts';
import { useClient } from '../../useClient.tsx';

/** The actions on a connection to 1Password, one at a time. The failure of each goes to its caller. */
export function useCredentialConnection() {
  const { credentials } = useClient();
  const attempt = useStore(credentials.oauthAttemptSnapshots);
  const sync = useAction(credentials.sync);
  const disconnect = useAction(credentials.disconnect);
  const setPreviousIntegration = useAction(credentials.setPreviousIntegration);
  /** With a pasted token, or else through the 1Password on this computer. */
  const renew = useAction(async (connection: OnePasswordConnection, serviceAccountToken?: string) => {
    const { connectionId, accountUuid, vaultName, accountEmail, accountUrl } = connection;
    const wish: ArgsOf<'startCredentialMint'> = serviceAccountToken
      ? { serviceAccountToken, connectionId }
      : {
          accountUuid,
          vaultName,
          connectionId,
          ...(accountEmail && { accountEmail }),
          ...(accountUrl && { accountUrl }),
        };
    try {
      await credentials.startMint(wish);
    } finally {
      await credentials.refresh();
    }
  });
  const isConnectingOAuth = attempt.kind === 'connecting';
  return {
    sync,
    disconnect,
    setPreviousIntegration,
    renew,
    connectOAuth: credentials.connectOAuth,
    cancelOAuth: credentials.cancelOAuth,
    attempt,
    isConnectingOAuth,
    isPending:
      isConnectingOAuth ||
      [sync, disconnect, setPreviousIntegration, renew].some(({ isPending }) => isPending),
  };
}
