import { comparePages, type LibraryTeamPages } from '../../../contracts/host/library.ts';
import { mapBounded } from '../../../foundation/tasks/mapBounded.ts';
import {
  AgentStoreKind,
  AgentStoreShareVisibility,
  ListSharedAgentStoresScope,
  type SharedAgentStoreListing,
} from '../../../proto/duzaziru/v1/agent_store_pb.js';
import { designatedTeam, fetchTeamMemberships } from '../../accounts/account-data/teams.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { StoreService } from '../documents/documentsApi.ts';
import { type LibraryReads, READS_AT_ONCE, reportLibraryFailure } from './libraryReads.ts';
import type { CanvasPage } from './pageRecords.ts';

const SHARES_PER_PAGE = 100;
const MOST_SHARE_PAGES = 100;
const MOST_SHARES = 1000;
const MOST_PAGES = 200;

const CANVAS_PATH = /^\/?canvases\/([^/]+)\/?$/;

interface SharedCanvas {
  storeId: string;
  canvasId: string;
  ownerName: string;
  sharedAtMs: number | null;
}

function sharedCanvasOf(
  listing: SharedAgentStoreListing,
  { ownStoreId, teamId }: { ownStoreId: string; teamId: number },
): SharedCanvas | null {
  const { storeId, pathPrefix, visibility, revokedAtMs, kind, owningTeamId, createdAtMs } = listing;
  const isOfTeam =
    visibility === AgentStoreShareVisibility.TEAM &&
    revokedAtMs === undefined &&
    kind === AgentStoreKind.USER &&
    owningTeamId === teamId;
  const canvasId = CANVAS_PATH.exec(pathPrefix)?.[1];
  if (!isOfTeam || !canvasId || storeId === '' || storeId === ownStoreId) return null;
  return { storeId, canvasId, ownerName: listing.ownerDisplayName, sharedAtMs: createdAtMs || null };
}

export interface TeamPagesDeps extends BotClientDeps {
  reads: LibraryReads;
  readOwnStoreId(): Promise<string>;
}

type Listing = Omit<LibraryTeamPages, 'listedAtMs'>;

/** The pages that teammates have made with a Bot, and shared with the team in which the user works. */
export async function listTeamPages(
  deps: TeamPagesDeps,
  agentId: string,
  signal: AbortSignal,
): Promise<Listing> {
  const { reads } = deps;
  const stores = botClient(StoreService, deps);
  let teamId: number | undefined;
  let ownStoreId: string;
  try {
    teamId = (await deps.access.getTeamId()) ?? designatedTeam(await fetchTeamMemberships(deps.access))?.id;
    if (teamId === undefined) return { pages: [], isComplete: true, isDegraded: false };
    ownStoreId = await deps.readOwnStoreId();
  } catch (error) {
    reportLibraryFailure('team-store', error, signal);
    return { pages: [], isComplete: false, isDegraded: !signal.aborted };
  }

  const pages: CanvasPage[] = [];
  let hasFailures = false;
  async function read({ storeId, canvasId, ownerName, sharedAtMs }: SharedCanvas): Promise<void> {
    try {
      const found = await reads.readCanvas(storeId, canvasId, signal);
      if (found?.page.kind !== 'canvas' || !found.contributorBots.includes(agentId)) return;
      pages.push({
        ...found.page,
        visibility: 'team',
        canShareToTeam: false,
        canSharePublic: false,
        createdAtMs: found.page.createdAtMs ?? sharedAtMs,
        updatedAtMs: found.page.updatedAtMs ?? sharedAtMs,
        sharedByTeammate: ownerName,
      });
    } catch (error) {
      signal.throwIfAborted();
      hasFailures = true;
      reportLibraryFailure('team-page-read', error, signal);
    }
  }

  let isComplete = false;
  let scanned = 0;
  let position = {};
  for (let page = 0; page < MOST_SHARE_PAGES && !isComplete; page++) {
    const request = { limit: SHARES_PER_PAGE, scope: ListSharedAgentStoresScope.TEAM, ...position };
    const answer = await stores.service().listSharedAgentStores(request, { ...stores.callOptions, signal });
    const shared = answer.listings.flatMap((one) => sharedCanvasOf(one, { ownStoreId, teamId }) ?? []);
    await mapBounded(shared, READS_AT_ONCE, read);
    scanned += answer.listings.length;
    const { nextCreatedBeforeMs: createdBeforeMs, nextCreatedBeforeShareId: createdBeforeShareId } = answer;
    isComplete = !answer.hasMore || createdBeforeMs === undefined || createdBeforeShareId === undefined;
    if (pages.length >= MOST_PAGES || scanned >= MOST_SHARES) break;
    position = { createdBeforeMs, createdBeforeShareId };
  }
  return {
    pages: pages.slice(0, MOST_PAGES).sort(comparePages),
    isComplete: isComplete && pages.length <= MOST_PAGES && !hasFailures,
    isDegraded: hasFailures,
  };
}
