import { forPerson } from '../methodDeclaration.ts';

export const channelMethods = {
  getListenerIntegrations: forPerson().anyRecord,
  getListenerConnectUrl: forPerson().anyRecord,
  disconnectListenerPlatform: forPerson().anyRecord,
  completeGithubConnect: forPerson().anyRecord,
  getAgentChannels: forPerson().anyRecord,
  connectChannel: forPerson().anyRecord,
  disconnectChannel: forPerson().anyRecord,
  refreshChannel: forPerson().anyRecord,
};
