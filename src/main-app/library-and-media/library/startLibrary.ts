import type { HostCore } from '../../../main-core/hostCore.ts';
import { fenceAccount, type FencingSettings } from '../../accounts/accountFence.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import type { BotClientDeps } from '../../bot-services/clients/botClient.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { createLibraryDocsLister } from './libraryDocs.ts';
import { createLibraryReads } from './libraryReads.ts';
import { listOwnPages } from './ownPages.ts';
import { resolvePages } from './resolvePages.ts';
import { listTeamPages } from './teamPages.ts';

export interface LibraryDeps extends BotClientDeps {
  core: Pick<HostCore, 'clock'> & { settings: FencingSettings };
  readOwnStoreId(): Promise<string>;
}

type Served = 'listLibraryPages' | 'resolveLibraryPages' | 'listLibraryTeamPages' | 'listLibraryDocs';

export interface Library {
  handlers: Pick<MainEdgeHandlers, Served>;
  /** For when the account or its team changes: what is being read is given up. */
  forget(): void;
}

/** Lists the pages of the user and the team, and what Bots have touched in other services. */
export function startLibrary(deps: LibraryDeps): Library {
  const { clock, settings } = deps.core;
  const reads = createLibraryReads({ ...deps, clock });
  const docs = createLibraryDocsLister({ ...deps, clock });
  let stay = new AbortController();

  /** A listing that has pages of two accounts, or of two teams, reaches nobody. */
  async function forAccount<Answer>(doing: string, read: (signal: AbortSignal) => Promise<Answer>) {
    const account = fenceAccount(settings);
    const { signal } = stay;
    const requireHere = () => {
      if (account.hasLeft() || signal.aborted)
        throw new AccountChangedFailure(`The signed-in account changed while ${doing}.`);
    };
    try {
      const answer = await read(signal);
      requireHere();
      return answer;
    } catch (error) {
      requireHere();
      throw error;
    }
  }

  return {
    handlers: {
      listLibraryPages: ({ includeDocuments }) =>
        forAccount('its pages were being listed', async (signal) => ({
          ...(await listOwnPages(reads, includeDocuments, signal)),
          listedAtMs: clock.now(),
        })),
      resolveLibraryPages: ({ refs, includeDocuments }) =>
        forAccount('its pages were being resolved', async (signal) => {
          const isSought = (ref: (typeof refs)[number]) => includeDocuments || ref.kind !== 'document';
          const found = (await resolvePages({ ...deps, reads }, refs.filter(isSought), signal)).values();
          return refs.map((ref) =>
            isSought(ref) ? found.next().value! : { status: 'absent', ref, isGone: false },
          );
        }),
      listLibraryTeamPages: ({ agentId }) =>
        forAccount('the team’s pages were being listed', async (signal) => ({
          ...(await listTeamPages({ ...deps, reads }, agentId, signal)),
          listedAtMs: clock.now(),
        })),
      listLibraryDocs: ({ agentId }) =>
        forAccount('its documents were being listed', (signal) => docs.listDocs(agentId, signal)),
    },
    forget() {
      stay.abort();
      stay = new AbortController();
    },
  };
}
