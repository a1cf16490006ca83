import { useAction } from '../actions/useAction.ts';
import { useClient } from '../useClient.tsx';

// LATER(listeners): the connect cards and the settings of workspace apps act through this.
export function useListenerPlatformConnect() {
  const { connectPlatform, disconnectPlatform } = useClient().listenerIntegrations;
  const connect = useAction(connectPlatform);
  const disconnect = useAction(disconnectPlatform);
  return {
    connect: connect.run,
    attemptConnect: (platform: string) => connect.attempt(platform),
    attemptReconnect: (platform: string) => connect.attempt(platform, { forceOauth: true }),
    disconnect: disconnect.run,
    isPending: connect.isPending || disconnect.isPending,
    connectFailure: connect.failure,
  };
}
