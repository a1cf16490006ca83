import { comparePages, type LibraryPage, type LibraryPages } from '../../../contracts/host/library.ts';
import { mapBounded } from '../../../foundation/tasks/mapBounded.ts';
import { type LibraryReads, READS_AT_ONCE, reportLibraryFailure } from './libraryReads.ts';
import { documentPageOf } from './pageRecords.ts';

interface OwnDocuments {
  pages: LibraryPage[];
  isComplete: boolean;
  isDegraded: boolean;
}

async function readDocuments(
  reads: LibraryReads,
  storeId: string,
  signal: AbortSignal,
): Promise<OwnDocuments> {
  const { documents, isComplete } = await reads.listDocuments(storeId, signal);
  let isDegraded = false;
  const pages = await mapBounded(documents, READS_AT_ONCE, async ({ documentId, updatedAtMs }) => {
    try {
      const summary = await reads.readDocument(storeId, documentId, signal);
      if (summary === 'absent') return [];
      return [
        documentPageOf({ storeId, documentId }, summary === 'unreadable' ? null : summary, updatedAtMs),
      ];
    } catch (error) {
      signal.throwIfAborted();
      isDegraded = true;
      reportLibraryFailure('document-read', error, signal);
      return [];
    }
  });
  return { pages: pages.flat(), isComplete, isDegraded };
}

/** The pages in the user's own store. */
export async function listOwnPages(
  reads: LibraryReads,
  includeDocuments: boolean,
  signal: AbortSignal,
): Promise<Omit<LibraryPages, 'listedAtMs'>> {
  const canvases = await reads.listCanvases(signal);
  const { storeId } = canvases;
  const documents: OwnDocuments =
    includeDocuments && storeId
      ? await readDocuments(reads, storeId, signal)
      : { pages: [], isComplete: true, isDegraded: false };
  return {
    pages: [...canvases.found.map(({ page }) => page), ...documents.pages].sort(comparePages),
    storeId,
    isComplete: canvases.isComplete && documents.isComplete,
    isDegraded: documents.isDegraded,
  };
}
