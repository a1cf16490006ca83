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
import { rpcArray, rpcObject, rpcOptional, rpcRecord } from '../../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../../foundation/validate/rpcVariants.ts';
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
  files: rpcOptional(rpcArray(rpcObject({ path: nonBlankText, content: text }))),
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

  getOrvoBotUserSkills: rpcMethod<unknown>().noArgs,
  getOrvoBotAgentTemplateSkills: rpcMethod<unknown>().args({ agentId }),
  addOrvoBotAgentSkill: rpcMethod<unknown>().args({ agentId, name: rpcOptional(text), ...skill }),
  updateOrvoBotAgentSkill: rpcMethod<unknown>().args({ agentId, name, ...skill }),
  removeOrvoBotAgentSkill: rpcMethod<unknown>().args({ agentId, name }),
  makeOrvoBotAgentSkillPrivate: rpcMethod<unknown>().args({ agentId, name }),

  listOrvoBotUserBotMemories: rpcMethod<unknown>().args({ agentId }),
  promoteOrvoBotMemoriesToTeam: rpcMethod<unknown>().args({ agentId, factIds: rpcArray(nonBlankText) }),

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
  }),
  deleteOrvoBotAgentFile: rpcMethod().args({ agentId, name }),
  makeOrvoBotAgentFilePrivate: rpcMethod().args({ agentId, name }),
  listOrvoBotUserStoreFiles: rpcMethod<{ files: UserStoreFile[] }>().args({ agentId }),
  deleteOrvoBotUserStoreFile: rpcMethod().args({ agentId, path: nonBlankText }),
};
