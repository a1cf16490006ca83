import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { SendMembers } from '../send/sendModule.ts';
import { createBotAnalyticsStore } from './botAnalytics.ts';
import { createBotFilesStore } from './botFiles.ts';
import { createBotPluginsStore } from './botPlugins.ts';
import { createBotReviewStore } from './botReview.ts';
import { createBotSecretsStore } from './botSecrets.ts';
import { createClaimedLineNumbers } from './claimedLineNumbers.ts';
import { createEmailInboxesStore } from './emailInboxes.ts';
import { createBotMarketplaceStore } from './marketplace.ts';
import { createBotMemoriesStore } from './orvoBotMemories.ts';
import { createUserProfileStore } from './userProfile.ts';

type DirectoryDeps = ModuleDeps & Pick<RosterMembers, 'roster'> & Pick<SendMembers, 'onChatFilesStored'>;

const createStores = (deps: DirectoryDeps) => ({
  botMarketplace: createBotMarketplaceStore(deps),
  emailInboxes: createEmailInboxesStore(deps),
  orvoBotFiles: createBotFilesStore(deps),
  orvoBotMemories: createBotMemoriesStore(deps),
  orvoBotPlugins: createBotPluginsStore(deps),
  orvoBotSecrets: createBotSecretsStore(deps),
  botAnalytics: createBotAnalyticsStore(deps),
  botReview: createBotReviewStore(deps),
  userProfile: createUserProfileStore(deps),
});

export interface DirectoryMembers extends ReturnType<typeof createStores> {
  claimedLineNumbers: ReturnType<typeof createClaimedLineNumbers>;
}

/** What the screens that manage Bots read and change. Nothing is read before somebody shows it. */
export function createDirectoryModule(
  deps: DirectoryDeps,
): ClientModule<DirectoryMembers, Pick<RootPorts, 'sourceEvents'>> {
  const stores = createStores(deps);
  const stopListening = deps.desktop.subscribe({
    'bot-auto-review-changed': () => deps.roster.noteServerRosterChanged({ jitterTeamAgentRefetch: false }),
  });
  return {
    members: { ...stores, claimedLineNumbers: createClaimedLineNumbers(deps.registry) },
    ports: {
      sourceEvents: {
        // A Bot's own skills are one of its plugins, and any of them may have changed.
        'bot-skills-changed': stores.orvoBotPlugins.noteChanged,
        'bot-secrets-changed': stores.orvoBotSecrets.noteChanged,
      },
    },
    lifecycle: combineLifecycles(
      ...Object.values(stores),
      stopListening,
      deps.onChatFilesStored(stores.orvoBotFiles.noteChatUploadCommitted),
    ),
  };
}
