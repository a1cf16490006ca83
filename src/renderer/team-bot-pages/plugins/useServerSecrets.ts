import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useKeyedStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { text } from './messages.ts';

const secretsRead = { name: 'server-secrets', copy: text.secretsFailed };

type SecretValues = Omit<ArgsOf<'putOrvoBotSecret'>, 'serverId'>;

/** The stored values of one server of a Bot, by name: the values themselves never come back. */
export function useServerSecrets(serverId: string | undefined) {
  const { orvoBotSecrets } = useClient();
  const secrets = useKeyedStoreRead(secretsRead, serverId, orvoBotSecrets);
  const putting = useAction(orvoBotSecrets.put);
  const removing = useAction(orvoBotSecrets.remove);
  if (!serverId) return undefined;
  return {
    secrets,
    isPending: putting.isPending || removing.isPending,
    removeFailure: removing.failure,
    remove: (name: string) => removing.dispatch({ serverId, name }),
    /** Whether it worked. */
    replace: (values: SecretValues) => putting.attempt(serverId, values),
  };
}
