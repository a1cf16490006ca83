import { Code } from '@connectrpc/connect';
import type { Clock } from '../../../foundation/clock.ts';
import { isBackendUnreachable } from '../../../foundation/errors/backendUnreachable.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { DOCUMENTS_FOLDER, documentPath } from '../../../foundation/model/documents/documentFiles.ts';
import { titleOfDocument } from '../../../foundation/model/documents/documentTitle.ts';
import { createRetryPolicy, RetryExhaustedError } from '../../../foundation/timing/retry.ts';
import { isConnectError, isTransientConnectError } from '../../accounts/backend/connectErrors.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { CanvasService } from '../canvases/canvasPayloads.ts';
import { StoreService } from '../documents/documentsApi.ts';
import { type DocumentSummary, type FoundPage, foundCanvasOf, pageVisibilityOf } from './pageRecords.ts';

/** How many reads of pages are under way at a time. */
export const READS_AT_ONCE = 8;
// The backend may give fewer than were asked for.
const CANVASES_PER_PAGE = 500;
const MOST_CANVAS_PAGES = 100;
const FILES_PER_PAGE = 1000;
const MOST_FILE_PAGES = 100;
/** Each is read for its title, so the rest of a larger library is left out. */
const MOST_DOCUMENTS = 200;

/** Leaves out what belongs to daily life: a network that is away, a call that was given up. */
export function reportLibraryFailure(leg: string, error: unknown, signal: AbortSignal): void {
  if (!signal.aborted && !isBackendUnreachable(error)) reportDesktopEdgeFailure('library', leg, error);
}

export interface StoredDocuments {
  documents: { documentId: string; updatedAtMs: number | null }[];
  isComplete: boolean;
}

/** The backend's answers about single pages, and about those of one store. */
export function createLibraryReads(deps: BotClientDeps & { clock: Clock }) {
  const canvases = botClient(CanvasService, deps);
  const stores = botClient(StoreService, deps);
  const metadataReads = createRetryPolicy({
    name: 'canvas-metadata',
    maxAttempts: 3,
    initialDelayMs: 300,
    maxDelayMs: 1200,
    clock: deps.clock,
    shouldRetry: (error) => isTransientConnectError(error),
  });

  return {
    /** Null: there is no such canvas, or none that this user may see. */
    async readCanvas(storeId: string, canvasId: string, signal: AbortSignal): Promise<FoundPage | null> {
      try {
        const { metadata } = await metadataReads.runWithRetry(
          (_, running) =>
            canvases
              .service()
              .getCanvasMetadata({ storeId, canvasId }, { ...canvases.callOptions, signal: running }),
          signal,
        );
        return metadata ? foundCanvasOf(metadata) : null;
      } catch (error) {
        const cause = error instanceof RetryExhaustedError ? error.cause : error;
        if (isConnectError(cause, Code.NotFound)) return null;
        throw cause;
      }
    },

    /** All canvases of the signed-in user, with the store in which they lie. */
    async listCanvases(signal: AbortSignal, mostPages = MOST_CANVAS_PAGES) {
      const found: FoundPage[] = [];
      let ownStoreId: string | null = null;
      let pageToken = '';
      for (let page = 0; page < mostPages; page++) {
        const answer = await canvases
          .service()
          .listUserCanvases({ pageSize: CANVASES_PER_PAGE, pageToken }, { ...canvases.callOptions, signal });
        found.push(...answer.canvases.flatMap((metadata) => foundCanvasOf(metadata) ?? []));
        ownStoreId = answer.storeId || ownStoreId;
        pageToken = answer.nextPageToken ?? '';
        if (pageToken === '') break;
      }
      const storeId = ownStoreId ?? found[0]?.page.storeId ?? null;
      return { found, storeId, isComplete: pageToken === '' };
    },

    /** `absent`: there is no such document. `unreadable`: its text isn't one. */
    async readDocument(
      storeId: string,
      documentId: string,
      signal: AbortSignal,
    ): Promise<DocumentSummary | 'absent' | 'unreadable'> {
      try {
        const { content, documentOwnerView: view } = await stores
          .service()
          .readAgentStoreFile(
            { storeId, relativePath: documentPath(documentId) },
            { ...stores.callOptions, signal },
          );
        return {
          title: titleOfDocument(content) ?? documentId,
          visibility: pageVisibilityOf(view?.visibility),
          canShareToTeam: view?.canShareToTeam === true,
        };
      } catch (error) {
        if (isConnectError(error, Code.NotFound)) return 'absent';
        if (isConnectError(error, Code.InvalidArgument)) return 'unreadable';
        throw error;
      }
    },

    /** Newest first. With an id, the files of that document alone. */
    async listDocuments(storeId: string, signal: AbortSignal, documentId?: string): Promise<StoredDocuments> {
      const folder = documentId === undefined ? DOCUMENTS_FOLDER : `${DOCUMENTS_FOLDER}/${documentId}`;
      const newestById = new Map<string, number>();
      let pageToken = '';
      for (let page = 0; page < MOST_FILE_PAGES; page++) {
        const request = {
          storeId,
          relativePath: folder,
          pageSize: FILES_PER_PAGE,
          pageToken,
          preferCompleteFlatStore: true,
        };
        try {
          const answer = await stores
            .service()
            .listAgentStoreDirectory(request, { ...stores.callOptions, signal });
          const paths = [
            ...answer.subdirs.map((path) => ({ path, atMs: 0 })),
            ...answer.files.map(({ relPath, lastModifiedMs }) => ({
              path: relPath,
              atMs: Number(lastModifiedMs),
            })),
          ];
          for (const { path, atMs } of paths) {
            const [root, segment] = path.split('/');
            const id = root === DOCUMENTS_FOLDER ? parseAgentId(segment) : null;
            if (id) newestById.set(id, Math.max(newestById.get(id) ?? 0, atMs));
          }
          pageToken = answer.nextPageToken;
        } catch (error) {
          if (page > 0 || !isConnectError(error, Code.NotFound)) throw error;
        }
        if (pageToken === '') break;
      }
      const documents = [...newestById]
        .map(([id, atMs]) => ({ documentId: id, updatedAtMs: atMs || null }))
        .sort((a, b) => (b.updatedAtMs ?? 0) - (a.updatedAtMs ?? 0));
      return {
        documents: documents.slice(0, MOST_DOCUMENTS),
        isComplete: pageToken === '' && documents.length <= MOST_DOCUMENTS,
      };
    },
  };
}

export type LibraryReads = ReturnType<typeof createLibraryReads>;
