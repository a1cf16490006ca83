import type { LibraryDoc, LibraryDocs } from '../../../contracts/host/library.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { EXTERNAL_DOC_PROVIDERS } from '../../../foundation/model/links/externalDocLinks.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import {
  MemoriesAndFilesMethods,
  type OrvoBotLibraryDoc,
} from '../../../proto/duzaziru/v1/memories_and_files_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';

const DocsService = serviceOf('duzaziru.v1.OrvoBotService', MemoriesAndFilesMethods);

const TIMEOUT_MS = 30_000;
const KIND = 'external-doc';
const ACTIONS = ['created', 'updated', 'read', 'shared'] as const;

/** Null for a record that this app can't show. */
function libraryDocOf(wire: OrvoBotLibraryDoc): LibraryDoc | null {
  const { key, externalId, url, lastAction, createdByBot } = wire;
  const [firstTouchedAtMs, lastTouchedAtMs] = [Number(wire.firstTouchedAtMs), Number(wire.lastTouchedAtMs)];
  const isWhole =
    wire.kind === KIND && key !== '' && externalId !== '' && firstTouchedAtMs > 0 && lastTouchedAtMs > 0;
  if (!isWhole || !isOneOf(ACTIONS, lastAction) || URL.parse(url)?.protocol !== 'https:') return null;
  return {
    key,
    provider: isOneOf(EXTERNAL_DOC_PROVIDERS, wire.provider) ? wire.provider : 'other',
    externalId,
    url,
    title: wire.title?.trim() || null,
    createdByBot,
    lastAction,
    firstTouchedAtMs,
    lastTouchedAtMs,
  };
}

export interface LibraryDocsLister {
  /** There is one signal for each stay of an account. */
  listDocs(agentId: string, signal: AbortSignal): Promise<LibraryDocs>;
}

/** The documents in other services that a Bot has touched. Calls for the same Bot meanwhile share the answer. */
export function createLibraryDocsLister(deps: BotClientDeps & { clock: Clock }): LibraryDocsLister {
  const { service, callOptions } = botClient(DocsService, deps, TIMEOUT_MS);
  let inFlight: { agentId: string; signal: AbortSignal; listing: Promise<LibraryDocs> } | null = null;

  async function list(agentId: string, signal: AbortSignal): Promise<LibraryDocs> {
    const { docs } = await service().listOrvoBotLibraryDocs({ agentId }, { ...callOptions, signal });
    return {
      docs: docs
        .flatMap((doc) => libraryDocOf(doc) ?? [])
        .sort((a, b) => b.lastTouchedAtMs - a.lastTouchedAtMs),
      listedAtMs: deps.clock.now(),
    };
  }
  return {
    listDocs(agentId, signal) {
      if (inFlight?.agentId === agentId && inFlight.signal === signal) return inFlight.listing;
      const current = { agentId, signal, listing: list(agentId, signal) };
      inFlight = current;
      const free = () => {
        if (inFlight === current) inFlight = null;
      };
      current.listing.then(free, free);
      return current.listing;
    },
  };
}
