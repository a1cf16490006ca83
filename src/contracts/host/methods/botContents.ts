import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import {
  agentId,
  bytes,
  flag,
  nonBlankText,
  nonEmptyText,
  number,
  text,
} from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcOptional, rpcRecord } from '../../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../../foundation/validate/rpcVariants.ts';
import type { Skill } from '../../coordinator/skill.ts';
import { setupValue } from '../setupValue.ts';
import type {
  BotFile,
  BotFileListing,
  BotPluginListing,
  BotPlugins,
  BotSecret,
  UserStoreFile,
} from '../botContents.ts';
import type { CardSecretOutcome } from '../../../foundation/model/bots/cardSecretOutcome.ts';
import type { MemoryFact, MemoryPromotion } from '../botMemories.ts';

const serverId = nonBlankText;
const pluginId = nonBlankText;
const name = nonBlankText;

const pluginEntry = rpcVariants('kind', {
  plugin: { pluginId },
  'config-update': { pluginId, mcpConfigJson: nonBlankText },
  inline: { name, displayName: text, description: text, mcpConfigJson: nonBlankText },
});

const skill = {
  description: rpcOptional(text),
  content: nonBlankText,
};

interface EmailInbox {
  email: string;
  domain: string;
  createdAtMs: number;
  assigned: boolean;
}

/** What a Bot has and knows. */
export const botContentMethods = {
  getOrvoBotAgentPlugins: rpcMethod<BotPluginListing>().args({ agentId }),
  setOrvoBotAgentPlugins: rpcMethod<BotPlugins>().args({ agentId, plugins: rpcArray(pluginEntry) }),
  setOrvoBotAgentPluginVariables: rpcMethod<BotPlugins>().args({
    agentId,
    pluginId,
    variables: rpcRecord(setupValue),
    mergeWithStored: rpcOptional(flag),
    clearServiceAccount: rpcOptional(flag),
  }),
  attachOrvoBotAgentDelegatedCredential: rpcMethod<BotPlugins>().args({
    agentId,
    pluginId,
    accountKey: rpcOptional(nonBlankText),
    acknowledgedWarningVersion: number,
  }),
  removeOrvoBotAgentDelegatedCredential: rpcMethod<BotPlugins>().args({ agentId, pluginId }),

  getOrvoBotUserSkills: rpcMethod<{ skills: Skill[]; heldOnBox: boolean }>().noArgs,
  getOrvoBotAgentTemplateSkills: rpcMethod<Skill[]>().args({ agentId }),
  addOrvoBotAgentSkill: rpcMethod<BotPlugins>().args({ agentId, name: rpcOptional(text), ...skill }),
  updateOrvoBotAgentSkill: rpcMethod<BotPlugins>().args({ agentId, name, ...skill }),
  removeOrvoBotAgentSkill: rpcMethod<BotPlugins>().args({ agentId, name }),
  makeOrvoBotAgentSkillPrivate: rpcMethod<{ skillId: string }>().args({ agentId, name }),

  listOrvoBotUserBotMemories: rpcMethod<{ memories: MemoryFact[] }>().args({ agentId }),
  promoteOrvoBotMemoriesToTeam: rpcMethod<MemoryPromotion>().args({
    agentId,
    factIds: rpcArray(nonBlankText),
  }),

  listOrvoBotEmailInboxes: rpcMethod<EmailInbox[]>().noArgs,
  createOrvoBotEmailInbox: rpcMethod<EmailInbox>().args({ username: text, displayName: text }),

  // A secret's value goes in and never comes out.
  listOrvoBotSecrets: rpcMethod<BotSecret[]>().args({ serverId }),
  putOrvoBotSecret: rpcMethod<BotSecret>().args({ serverId, name, description: text, value: nonEmptyText }),
  deleteOrvoBotSecret: rpcMethod().args({ serverId, name }),
  carryUserSecretsToOrvoBot: rpcMethod<CardSecretOutcome[]>().args({
    serverId,
    names: rpcArray(nonBlankText),
  }),

  listOrvoBotAgentFiles: rpcMethod<BotFileListing>().args({ agentId }),
  uploadOrvoBotAgentFile: rpcMethod<BotFile>().args({
    agentId,
    fileName: nonBlankText,
    contentType: text,
    bytes,
    /** Names the upload in `bot-file-upload-progress`, and for cancelling it. */
    progressKey: rpcOptional(nonBlankText),
  }),
  /** The upload then fails, unless it was being finished already. */
  cancelOrvoBotAgentFileUpload: rpcMethod().args({ progressKey: nonBlankText }),
  deleteOrvoBotAgentFile: rpcMethod().args({ agentId, name }),
  makeOrvoBotAgentFilePrivate: rpcMethod().args({ agentId, name }),
  listOrvoBotUserStoreFiles: rpcMethod<{ files: UserStoreFile[] }>().args({ agentId }),
  deleteOrvoBotUserStoreFile: rpcMethod().args({ agentId, path: nonBlankText }),
};
