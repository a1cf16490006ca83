import type { RunCount } from '../../../foundation/tasks/runCount.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { withoutFailureMessages } from '../../main-edge/withoutMessages.ts';
import type { ServerRosters } from '../server-bots/serverRosters.ts';
import { createBotManagementClient } from './botManagement.ts';
import { createEmailInboxClient } from './emailInbox.ts';
import { createFilesClient, type FilesClientDeps } from './files.ts';
import { createLibraryPinsClient } from './libraryPins.ts';
import { createMarketplaceClient } from './marketplace.ts';
import { createPluginsClient } from './plugins.ts';
import { createPreferenceOptionsClient } from './preferenceOptions.ts';
import { createSecretsClient } from './secrets.ts';
import { createSkillsClient } from './skills.ts';
import { createTeamBotAutomationsClient } from './teamBotAutomations.ts';
import { createUserMemoriesClient } from './userMemories.ts';

export interface ContentHandlerDeps extends FilesClientDeps {
  rosters: Pick<ServerRosters, 'outdatedBy'>;
  uploads: Pick<RunCount, 'run'>;
  readTimeZone(): string | null;
  onAutoReviewChanged(agentId: string): void;
}

/** What a Bot on the server has and knows. */
export function contentHandlers(deps: ContentHandlerDeps): Partial<MainEdgeHandlers> {
  const { rosters } = deps;
  const management = createBotManagementClient(deps);
  const automations = createTeamBotAutomationsClient(deps, deps.readTimeZone);
  const plugins = createPluginsClient(deps);
  const secrets = createSecretsClient(deps);
  const skills = createSkillsClient(deps);
  const files = createFilesClient(deps);
  const userMemories = createUserMemoriesClient(deps);
  const emailInbox = createEmailInboxClient(deps);
  const libraryPins = createLibraryPinsClient(deps);
  return {
    getBotAnalytics: ({ agentId }) => management.getAnalytics(agentId),
    getBotSharedMemories: ({ agentId }) => management.getSharedMemories(agentId),
    listBotReviewItems: management.listReviewItems,
    resolveBotReviewItem: management.resolveReviewItem,
    summarizeBotReviewItems: management.summarizeReviewItems,
    // A change that seems to fail may have arrived.
    setBotAutoReview: (change) =>
      rosters
        .outdatedBy(management.setAutoReview(change))
        .finally(() => deps.onAutoReviewChanged(change.agentId)),

    listTeamBotAutomations: ({ agentId }) => automations.list(agentId),
    setTeamBotAutomationEnabled: automations.setEnabled,
    setTeamBotAutomationForTeam: automations.setForTeam,
    setTeamBotCollaboratorAutomationCreation: (change) =>
      rosters.outdatedBy(automations.setCollaboratorCreation(change)),

    getOrvoBotAgentPlugins: ({ agentId }) => plugins.list(agentId),
    attachOrvoBotAgentDelegatedCredential: plugins.attachDelegatedCredential,
    removeOrvoBotAgentDelegatedCredential: plugins.removeDelegatedCredential,
    listOrvoBotSecrets: ({ serverId }) => secrets.list(serverId),
    deleteOrvoBotSecret: secrets.remove,
    ...withoutFailureMessages({
      setOrvoBotAgentPlugins: plugins.set,
      setOrvoBotAgentPluginVariables: plugins.setVariables,
      putOrvoBotSecret: ({ serverId, ...secret }) => secrets.put(serverId, secret),
    }),

    getOrvoBotUserSkills: skills.listOfUser,
    getOrvoBotAgentTemplateSkills: ({ agentId }) => skills.listOfBot(agentId),
    addOrvoBotAgentSkill: skills.add,
    updateOrvoBotAgentSkill: skills.update,
    removeOrvoBotAgentSkill: skills.remove,
    makeOrvoBotAgentSkillPrivate: skills.makePrivate,

    listOrvoBotAgentFiles: ({ agentId }) => files.list(agentId),
    uploadOrvoBotAgentFile: (file) => deps.uploads.run(() => files.upload(file)),
    cancelOrvoBotAgentFileUpload: files.cancelUpload,
    deleteOrvoBotAgentFile: files.remove,
    makeOrvoBotAgentFilePrivate: files.makePrivate,
    listOrvoBotUserStoreFiles: ({ agentId }) => files.listUserStore(agentId),
    deleteOrvoBotUserStoreFile: files.removeUserStore,

    listOrvoBotUserBotMemories: userMemories.list,
    promoteOrvoBotMemoriesToTeam: userMemories.promote,

    listOrvoBotEmailInboxes: emailInbox.list,
    createOrvoBotEmailInbox: emailInbox.create,
    listLibraryPins: ({ agentId }) => libraryPins.list(agentId),
    setLibraryPin: ({ agentId, pin, isPinned }) => libraryPins.set(agentId, pin, isPinned),
    mergeLibraryPins: ({ agentId, pins }) => libraryPins.merge(agentId, pins),
    listPublicBotMarketplace: createMarketplaceClient(deps).list,
    getOrvoBotAgentPreferenceOptions: createPreferenceOptionsClient(deps).list,
  };
}
