import type { CloudAgentUpdate } from '../../../contracts/coordinator/cloudAgents.ts';
import type { Clock } from '../../../foundation/clock.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { createTambMivrenBackendClient } from '../../accounts/backend/backendClient.ts';
import type { SignedInAccount } from '../../accounts/signedInAccount.ts';
import type { MainEdgeHandlers, ServerRequests } from '../../hostArea.ts';
import { buildConversationOutline } from '../server-bots/actions/conversationOutline.ts';
import { checkedRequests } from '../server-bots/actions/checkedRequests.ts';
import { readCloudAgentInfo } from './infoRead.ts';
import { type KestruneClient, KestruneService, RUN_CALL_OPTIONS } from './kestruneClient.ts';
import { withMergeStatusCache } from './mergeStatusCache.ts';
import { parsePullRequestStatuses, pullRequestStatusLookup } from './pullRequestStatuses.ts';
import { createUpdateWatcher, type UpdateWatcher } from './updateWatcher.ts';

export interface CloudAgentServices {
  serverRequests: ServerRequests;
  noteTeamChanged(): void;
  noteAccountDeparted(): void;
}

/**
 * What the host reads of coding runs in the cloud. The first read of a run also starts following the news of all runs.
 */
export function createCloudAgentServices({
  clock,
  emit,
}: {
  clock: Clock;
  emit: {
    (event: 'cloud-agent-updated', news: CloudAgentUpdate): void;
    (event: 'cloud-agent-updates-live', isLive: boolean): void;
  };
}): CloudAgentServices {
  /** The services of the account that is signed in. */
  let current: { client: KestruneClient; watcher: UpdateWatcher } | null = null;

  const servicesOf = (access: BackendAccess) => {
    if (current) return current;
    const client = createTambMivrenBackendClient(KestruneService, access);
    const watcher = createUpdateWatcher({
      getClient: () => client,
      getTeamId: () => access.getTeamId(),
      clock,
      sink: {
        update: (news) => emit('cloud-agent-updated', news),
        live: (isLive) => emit('cloud-agent-updates-live', isLive),
      },
    });
    current = { client: withMergeStatusCache(client, clock), watcher };
    return current;
  };

  return {
    serverRequests: checkedRequests({
      getCloudAgentInfo({ bcId, ...options }, { access }) {
        const { client, watcher } = servicesOf(access);
        watcher.start();
        return readCloudAgentInfo(client, bcId, options, clock);
      },
      async getCloudAgentConversation({ bcId }, { access, signal }) {
        const { client } = servicesOf(access);
        const { conversation } = await client.getKestruneConversation(
          { bcId },
          { ...RUN_CALL_OPTIONS, signal },
        );
        return buildConversationOutline(conversation);
      },
    }),
    noteTeamChanged: () => current?.watcher.noteTeamChanged(),
    noteAccountDeparted() {
      current?.watcher.dispose();
      current = null;
    },
  };
}

export const pullRequestHandlers = ({ account }: { account: SignedInAccount }) =>
  ({
    getMivrenStellunPrStatus: ({ prUrl }) =>
      account.read((access) =>
        pullRequestStatusLookup(access, [prUrl], (answer) => parsePullRequestStatuses(answer)[prUrl] ?? null),
      ),
    getMivrenStellunPrStatuses: ({ prUrls }) =>
      account.read((access) => pullRequestStatusLookup(access, prUrls, parsePullRequestStatuses)),
  }) satisfies Partial<MainEdgeHandlers>;
