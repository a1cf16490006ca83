import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { type CardPlace, useLocalAnswer, useSessionScopedKey } from './useLocalAnswer.ts';

/** The platform whose connection a card waits for. Any change of that connection ends the wait. */
export function useConnectAwaited({ agentId, entryId }: CardPlace) {
  const { clock, listenerIntegrations: connections } = useClient();
  const revisions = useStore(connections.connectionRevisions);
  const { value, record, clear } = useLocalAnswer(
    'connect-awaited',
    agentId,
    useSessionScopedKey(agentId, entryId),
  );
  if (!agentId) return undefined;
  const awaited = value && (revisions.get(value.platform) ?? 0) === value.revision ? value : null;
  return {
    awaitedPlatform: awaited?.platform ?? null,
    awaitedSinceMs: awaited?.startedAtMs ?? null,
    onAwaitedPlatformChange(platform: string | null) {
      if (!platform || !connections.isConnectObservable(platform)) return clear();
      const revision = connections.connectionRevisions.get().get(platform) ?? 0;
      record({ platform, revision, startedAtMs: clock.now() });
    },
  };
}
