import { flag, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { forPerson } from '../methodDeclaration.ts';

/** The workspace apps that Bots can listen on. */
export interface ListenerIntegrations {
  integrations: { platform: string; isConnected: boolean }[];
}

const platform = nonEmptyText;

export const channelMethods = {
  getListenerIntegrations: forPerson<ListenerIntegrations>().args({}),
  /** `state` comes back with the link that ends the sign-in. */
  getListenerConnectUrl: forPerson<{ url: string; state?: string }>().args({
    platform,
    forceOauth: rpcOptional(flag),
  }),
  disconnectListenerPlatform: forPerson<null>().args({ platform }),
  completeGithubConnect: forPerson().anyRecord,
  getAgentChannels: forPerson().anyRecord,
  connectChannel: forPerson().anyRecord,
  disconnectChannel: forPerson().anyRecord,
  refreshChannel: forPerson().anyRecord,
};
