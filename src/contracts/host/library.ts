import type { CanvasVisibility, DocumentVisibility } from './pages.ts';

export type LibraryPage = {
  storeId: string;
  title: string;
  canShareToTeam: boolean;
  createdAtMs: number | null;
  updatedAtMs: number | null;
} & (
  | {
      kind: 'canvas';
      canvasId: string;
      visibility: CanvasVisibility;
      canSharePublic: boolean;
      pageUrl: string | null;
    }
  | { kind: 'document'; documentId: string; visibility: DocumentVisibility | 'unknown' }
);

export interface LibraryTeamPages {
  pages: LibraryPage[];
  isComplete: boolean;
  /** Some pages couldn't be read, and are left out. */
  isDegraded: boolean;
  listedAtMs: number;
}

/** A document in another service. */
export interface LibraryDoc {
  key: string;
  provider: string;
  externalId: string;
  url: string;
  title: string | null;
  createdByBot: boolean;
  lastAction: string;
  firstTouchedAtMs: number;
  lastTouchedAtMs: number;
}

export interface LibraryDocs {
  docs: LibraryDoc[];
  listedAtMs: number;
}

export interface DocumentAsset {
  name: string;
  url: string;
  expiresAtMs: number;
}
