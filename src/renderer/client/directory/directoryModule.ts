import { type LazyModule, lazyModule } from '../../platform/lazyModule.tsx';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { SendMembers } from '../send/sendModule.ts';
import type { AgentPreferencesStore } from './agentPreferences.ts';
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
  /** Loads on first use. */
  agentPreferences: LazyModule<AgentPreferencesStore>;
  claimedLineNumbers: ReturnType<typeof createClaimedLineNumbers>;
}

/** What the screens that manage Bots read and change. Nothing is read before somebody shows it. */
export function createDirectoryModule(
  deps: DirectoryDeps,
): ClientModule<DirectoryMembers, Pick<RootPorts, 'sourceEvents'>> {
  const stores = createStores(deps);
  let isDisposed = false;
  const agentPreferences = lazyModule(async () => {
    const store = (await import('./agentPreferences.ts')).createAgentPreferencesStore(deps);
    if (isDisposed) store.dispose();
    else if (deps.session.accountSlot.get() !== null) store.connect?.();
    return store;
  });
  const stopListening = deps.desktop.subscribe({
    'bot-auto-review-changed': () => deps.roster.noteServerRosterChanged({ jitterTeamAgentRefetch: false }),
  });
  return {
    members: {
      ...stores,
      agentPreferences,
      claimedLineNumbers: createClaimedLineNumbers(deps.registry),
    },
    ports: {
      sourceEvents: {
        // A Bot's own skills are one of its plugins, and any of them may have changed.
        'bot-skills-changed': stores.orvoBotPlugins.noteChanged,
        'bot-secrets-changed': stores.orvoBotSecrets.noteChanged,
      },
    },
    lifecycle: combineLifecycles(
      ...Object.values(stores),
      {
        reset: () => agentPreferences.peek()?.reset(),
        connect: () => agentPreferences.peek()?.connect?.(),
        noteReconnect: () => agentPreferences.peek()?.noteReconnect?.(),
        dispose() {
          isDisposed = true;
          agentPreferences.peek()?.dispose();
        },
      },
      stopListening,
      deps.onChatFilesStored(stores.orvoBotFiles.noteChatUploadCommitted),
    ),
  };
}
