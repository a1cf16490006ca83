import { flag, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { forPerson, setting } from '../methodDeclaration.ts';

/** The workspace apps that Bots can listen on. */
export interface ListenerIntegrations {
  integrations: ListenerIntegration[];
}

export interface ListenerIntegration {
  platform: string;
  isConnected: boolean;
  /** What a code host lets Bots see, as "owner/name". Left out where it lets them see all that the user can. */
  repositories?: string[];
}

const platform = nonEmptyText;

export const channelMethods = {
  getListenerIntegrations: forPerson<ListenerIntegrations>().args({}),
  /** `state` comes back with the link that ends the sign-in. */
  getListenerConnectUrl: forPerson<{ url: string; state?: string }>().args({
    platform,
    forceOauth: rpcOptional(flag),
  }),
  disconnectListenerPlatform: forPerson<null>(setting).args({ platform }),
  /**
   * For any code host, which the state identifies. `isConnected` is false while the user has to wait for the owner of
   * an organization.
   */
  completeGithubConnect: forPerson<{ isConnected: boolean }>().args({
    state: nonEmptyText,
    code: rpcOptional(nonEmptyText),
    installationId: rpcOptional(nonEmptyText),
    setupAction: rpcOptional(nonEmptyText),
  }),
  getAgentChannels: forPerson().anyRecord,
  connectChannel: forPerson().anyRecord,
  disconnectChannel: forPerson().anyRecord,
  refreshChannel: forPerson().anyRecord,
};
