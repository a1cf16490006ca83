import { useAction } from '../../client/actions/useAction.ts';
import { useClient } from '../../client/useClient.tsx';

export function useOrvoBotSecrets() {
  const { orvoBotSecrets } = useClient();
  const save = useAction(orvoBotSecrets.add);
  const removal = useAction(orvoBotSecrets.remove);
  return {
    add: save.run,
    remove: removal.dispatch,
    refresh: orvoBotSecrets.refresh,
    isPending: save.isPending || removal.isPending,
    saveFailure: save.failure,
    removeFailure: removal.failure,
  };
}
