import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { Client } from '../../client/client.ts';
import type { NewAgent } from '../../client/roster/creation.ts';

export type DevAgentRequest = Omit<NewAgent, 'origin' | 'clientNonce'>;

type CreatorClient = Pick<Client, 'boot' | 'accountSlot' | 'roster'>;

export interface DevToolingRegistry {
  registerAgentCreator(
    create: (request: DevAgentRequest) => ReturnType<Client['roster']['createAgent']>,
  ): () => void;
}

const refusal = (message: string) =>
  new ClientError({ code: 'dev/agent-creator-unavailable', boundary: 'client', retry: null }, message);

/** Lets the developers' tools make Bots for fixtures, until the returned function is called. */
export function registerDevAgentCreator(given: CreatorClient, registry: DevToolingRegistry): () => void {
  let client: CreatorClient | null = given;
  const withdraw = registry.registerAgentCreator(async (request) => {
    if (!client) throw refusal('Tamb dev agent creator is unregistered');
    if (client.boot.get().status !== 'ready')
      throw refusal('Dev agent creation requires a ready Client. Wait for account restore to complete.');
    if (client.accountSlot.get() === null)
      throw refusal('Dev agent creation requires a signed-in account. Sign in before creating a fixture.');
    return client.roster.createAgent({ ...request, origin: 'dev' });
  });
  return () => {
    if (client) withdraw();
    client = null;
  };
}
