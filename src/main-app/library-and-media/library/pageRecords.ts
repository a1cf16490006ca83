import type { LibraryPage, PageResolution, PageVisibility } from '../../../contracts/host/library.ts';
import { parseAgentStoreId } from '../../../foundation/model/bots/agentStores.ts';
import { parseCanvasId } from '../../../foundation/model/bots/canvasId.ts';
import { AgentStoreDocumentVisibility as DocumentVisibility } from '../../../proto/duzaziru/v1/agent_store_pb.js';
import { CanvasVisibility, type CloudCanvasMetadata } from '../../../proto/duzaziru/v1/canvases_pb.js';

export type CanvasPage = Extract<LibraryPage, { kind: 'canvas' }>;
export type DocumentPage = Extract<LibraryPage, { kind: 'document' }>;
export type FoundPage = Extract<PageResolution, { status: 'found' }>;

/** What is known of a document without its files. */
export type DocumentSummary = Pick<DocumentPage, 'title' | 'visibility' | 'canShareToTeam'>;

const canvasVisibilities: ReadonlyMap<CanvasVisibility | undefined, PageVisibility> = new Map([
  [CanvasVisibility.PRIVATE, 'private'],
  [CanvasVisibility.TEAM, 'team'],
  [CanvasVisibility.PUBLIC, 'public'],
]);
const documentVisibilities: ReadonlyMap<DocumentVisibility | undefined, PageVisibility> = new Map([
  [DocumentVisibility.PRIVATE, 'private'],
  [DocumentVisibility.TEAM, 'team'],
  [DocumentVisibility.PUBLIC, 'public'],
]);
export const pageVisibilityOf = (wire: DocumentVisibility | undefined): PageVisibility =>
  documentVisibilities.get(wire) ?? 'unknown';

const timeOf = (text: string): number | null => Date.parse(text) || null;

/** Null for a record that names no canvas. */
export function foundCanvasOf(metadata: CloudCanvasMetadata): FoundPage | null {
  const id = parseCanvasId(metadata.canvasId);
  const storeId = parseAgentStoreId(metadata.storeId);
  if (!id.ok || !storeId) return null;
  const page: CanvasPage = {
    kind: 'canvas',
    storeId,
    canvasId: id.value,
    title: metadata.title?.trim() ?? '',
    visibility: canvasVisibilities.get(metadata.visibility) ?? 'unknown',
    canShareToTeam: metadata.canShareToTeam === true,
    canSharePublic: metadata.canSharePublic === true,
    pageUrl: metadata.pageUrl || null,
    createdAtMs: timeOf(metadata.createdAt),
    updatedAtMs: timeOf(metadata.updatedAt),
  };
  return { status: 'found', page, contributorBots: metadata.orvoBotContributorAgentIds };
}

/** Without a summary, the document couldn't be read. */
export const documentPageOf = (
  ids: { storeId: string; documentId: string },
  summary: DocumentSummary | null,
  updatedAtMs: number | null,
): DocumentPage => ({
  kind: 'document',
  ...ids,
  ...(summary ?? { title: ids.documentId, visibility: 'unknown', canShareToTeam: false }),
  createdAtMs: null,
  updatedAtMs,
});
