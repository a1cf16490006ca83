import type { JsonValue } from '../../foundation/validate/json.ts';
import { pageKeyOf } from './libraryPin.ts';
import type { DocumentLocator, DocumentVisibility, PageReference } from './pages.ts';

/** `unknown`: the page couldn't be read. */
export type PageVisibility = DocumentVisibility | 'unknown';

export type LibraryPage = {
  storeId: string;
  title: string;
  visibility: PageVisibility;
  canShareToTeam: boolean;
  createdAtMs: number | null;
  updatedAtMs: number | null;
} & (
  | {
      kind: 'canvas';
      canvasId: string;
      canSharePublic: boolean;
      pageUrl: string | null;
      /** The name of the teammate who shared it. */
      sharedByTeammate?: string;
    }
  | { kind: 'document'; documentId: string }
);

/** Newest first; those without a time come last. No two pages are equal, so every listing has the same order. */
export const comparePages = (a: LibraryPage, b: LibraryPage): number =>
  (b.updatedAtMs ?? 0) - (a.updatedAtMs ?? 0) || (pageKeyOf(a) < pageKeyOf(b) ? -1 : 1);

export interface LibraryPages extends LibraryTeamPages {
  /** The user's own store, if one is known yet. */
  storeId: string | null;
}

/** What became of a reference to a page. `contributorBots` are the ids of those that worked on it. */
export type PageResolution =
  | { status: 'found'; page: LibraryPage; contributorBots: string[] }
  /** `isGone`: the page was one of the user's own. Others may exist, but not for this user. */
  | { status: 'absent'; ref: PageReference; isGone: boolean }
  | { status: 'failed'; ref: PageReference };

export interface LibraryTeamPages {
  pages: LibraryPage[];
  isComplete: boolean;
  /** Whether some pages couldn't be read, and are left out. */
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

/** Code of a failure: the document was deleted, or this user may not see it. */
export const DOCUMENT_NOT_FOUND = 'document/not-found';
/** Code of a refused change: only the owner may make it. */
export const DOCUMENT_EDIT_REFUSED = 'document/edit-refused';
/** The backend doesn't accept the text. Its reason is in words for the reader. */
export const DOCUMENT_INVALID = 'document/invalid';

export interface DocumentAsset {
  name: string;
  url: string;
  expiresAtMs: number;
}

/** Who may see a document. Absent when the viewer doesn't own it. */
export interface DocumentShare {
  visibility: DocumentVisibility;
  canShareToTeam: boolean;
  canSharePublic: boolean;
  pageUrl: string | null;
}

export interface DocumentSnapshot {
  locator: DocumentLocator;
  title: string;
  /** The page's text in markdown. */
  source: string;
  /** Names the stored version that `source` is. */
  revision: string;
  share: DocumentShare | null;
}

/** `changed`: somebody else has written meanwhile, and nothing was saved. */
export type DocumentSaved =
  | { kind: 'saved'; locator: DocumentLocator; title: string; revision: string }
  | { kind: 'changed'; current: DocumentSnapshot };

/** One answer of a canvas's data source. */
export interface CanvasDataValue {
  value: JsonValue;
  asOf: string;
  fresh: boolean;
  shape?: string;
  error?: string;
}

export interface CanvasAsset {
  contentType: string;
  bytes: Uint8Array;
}
