import type { PageResolution } from '../../../contracts/host/library.ts';
import { pageKeyOf } from '../../../contracts/host/libraryPin.ts';
import type { PageReference } from '../../../contracts/host/pages.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { mapBounded } from '../../../foundation/tasks/mapBounded.ts';
import { type LibraryReads, READS_AT_ONCE, reportLibraryFailure } from './libraryReads.ts';
import { documentPageOf, type FoundPage } from './pageRecords.ts';

/** From this many canvases on, one listing answers faster than a read for each. */
const WORTH_A_LISTING = 5;

export interface ResolveDeps {
  reads: LibraryReads;
  /** The store of the user's own pages. Pages elsewhere aren't in the user's library. */
  readOwnStoreId(): Promise<string>;
}

/** Finds pages by what refers to them, each once. */
export async function resolvePages(
  { reads, readOwnStoreId }: ResolveDeps,
  refs: readonly PageReference[],
  signal: AbortSignal,
): Promise<PageResolution[]> {
  const ownStoreId = lazy(readOwnStoreId);
  const canvasCount = refs.filter(({ kind }) => kind !== 'document').length;
  const listed = lazy(async (): Promise<ReadonlyMap<string, FoundPage>> => {
    if (canvasCount < WORTH_A_LISTING) return new Map();
    try {
      const { found } = await reads.listCanvases(signal, 1);
      return new Map(found.map((one) => [pageKeyOf(one.page), one]));
    } catch (error) {
      reportLibraryFailure('canvases-listing', error, signal);
      return new Map();
    }
  });

  async function findCanvas(storeId: string, canvasId: string, isGivenUp: AbortSignal) {
    const known = (await listed()).get(pageKeyOf({ kind: 'canvas', storeId, canvasId }));
    return known ?? reads.readCanvas(storeId, canvasId, isGivenUp);
  }
  async function findDocument(storeId: string, documentId: string, isGivenUp: AbortSignal) {
    const [{ documents }, summary] = await Promise.all([
      reads.listDocuments(storeId, isGivenUp, documentId),
      reads.readDocument(storeId, documentId, isGivenUp),
    ]);
    const files = documents.find((one) => one.documentId === documentId);
    if (summary === 'absent' || (summary === 'unreadable' && !files)) return null;
    const known = summary === 'unreadable' ? null : summary;
    const page = documentPageOf({ storeId, documentId }, known, files?.updatedAtMs ?? null);
    return { status: 'found', page, contributorBots: [] } satisfies FoundPage;
  }

  const isOwn = async (ref: PageReference) =>
    ref.kind === 'active-user-store-canvas' || (await ownStoreId()) === ref.storeId;

  async function find(ref: PageReference): Promise<FoundPage | null> {
    if (ref.kind === 'active-user-store-canvas') return findCanvas(await ownStoreId(), ref.canvasId, signal);
    // Reads the page while asking whose store it is in, and gives the read up if it isn't the user's.
    const givenUp = new AbortController();
    const reading = AbortSignal.any([signal, givenUp.signal]);
    const early =
      ref.kind === 'canvas'
        ? findCanvas(ref.storeId, ref.canvasId, reading)
        : findDocument(ref.storeId, ref.documentId, reading);
    early.catch(() => {});
    try {
      return (await isOwn(ref)) ? await early : null;
    } finally {
      givenUp.abort();
    }
  }

  return mapBounded(refs, READS_AT_ONCE, async (ref) => {
    try {
      return (await find(ref)) ?? { status: 'absent', ref, isGone: await isOwn(ref) };
    } catch (error) {
      reportLibraryFailure('page-resolution', error, signal);
      return { status: 'failed', ref };
    }
  });
}
