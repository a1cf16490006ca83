import { forPerson } from '../methodDeclaration.ts';

export const cloudAgentMethods = {
  getCloudAgentInfo: forPerson({ servedBy: 'backend', isRead: true, timeoutMs: 15_000 }).anyRecord,
  getCloudAgentConversation: forPerson().anyRecord,
  ensureCloudAgentArtifacts: forPerson().anyRecord,
  stopCloudAgent: forPerson().anyRecord,
  getCloudAgentPublishProposals: forPerson().anyRecord,
  listCloudAgentPublishedApps: forPerson().anyRecord,
  confirmCloudAgentPublishProposal: forPerson().anyRecord,
  dismissCloudAgentPublishProposal: forPerson().anyRecord,
  updateCloudAgentPublishApp: forPerson().anyRecord,
  getCloudAgentAppSecrets: forPerson().anyRecord,
  setCloudAgentAppSecrets: forPerson().anyRecord,
  tellCloudAgentAppSecretsSet: forPerson().anyRecord,
  unpublishCloudAgentPublishApp: forPerson().anyRecord,
  createCloudAgentAppsGateTicket: forPerson().anyRecord,
};
