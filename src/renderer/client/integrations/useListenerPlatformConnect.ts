import { useAction } from '../actions/useAction.ts';
import { useClient } from '../useClient.tsx';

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
