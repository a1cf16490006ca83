import { type RefObject, useRef } from 'react';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { retitleDocument, titleOfDocument } from '../../../foundation/model/documents/documentTitle.ts';
import type { DocumentSaveOutcome } from '../../client/library/documentSaves.ts';
import { useClient } from '../../client/useClient.tsx';
import type { StageTitle } from '../PageTitle.tsx';
import type { DocumentLoad } from './useDocumentLoad.ts';
import type { DocumentEdits, DocumentSaveState } from './useDocumentSave.ts';

/** What the title does to the text that is open. */
export interface DocumentPageHandle {
  /** Null while the text isn't ready. */
  retitle(title: string): string | null;
}

/** A document's title stands in its text, so to rename it is to change the text. */
export function useDocumentStageTitle(options: {
  locator: DocumentLocator;
  fallback: string;
  /** Whether the fallback is the text's own, and so newer than what is heard from elsewhere. */
  isFallbackLive: boolean;
  canEdit: boolean;
  retitleSource(title: string): string | null;
  write(source: string): Promise<DocumentSaveOutcome>;
}): StageTitle {
  const { locator, fallback, isFallbackLive, canEdit, retitleSource, write } = options;
  const { pageTitles } = useClient();
  const heard = isFallbackLive ? undefined : pageTitles.titleOf({ kind: 'document', ...locator });
  const title = heard ?? fallback;
  if (!canEdit) return { title, rename: null };
  return {
    title,
    rename: {
      reportsFailure: false,
      async rename(draft) {
        const source = retitleSource(draft);
        if (source === null) throw new Error('The document’s title can’t be changed yet.');
        const outcome = await write(source);
        if (outcome.kind === 'failed') throw outcome.error;
      },
    },
  };
}

/** What the backend has, `own`, may be newer than the last save, but not than one that is still to come. */
function newestTitle(save: DocumentSaveState, own: string | null): string | null {
  if (save.kind === 'saving' || save.kind === 'error') return titleOfDocument(save.source) ?? own;
  // Empty for a text without a heading.
  return own ?? (save.kind === 'saved' ? save.title || null : null);
}

export function useDocumentTitleBinding({
  document,
  edits,
  locator,
  title,
}: {
  document: Pick<DocumentLoad, 'load' | 'replaceSource'>;
  edits: Pick<DocumentEdits, 'save' | 'write'>;
  locator: DocumentLocator;
  title: string;
}): StageTitle & { pageRef: RefObject<DocumentPageHandle | null> } {
  const pageRef = useRef<DocumentPageHandle>(null);
  const { load, replaceSource } = document;
  const own = load.kind === 'ready' ? titleOfDocument(load.snapshot.source) : null;
  const stageTitle = useDocumentStageTitle({
    locator,
    fallback: newestTitle(edits.save, own) ?? title,
    isFallbackLive: own !== null,
    canEdit: load.kind === 'ready' && load.canEdit,
    retitleSource(next) {
      if (load.kind !== 'ready') return null;
      const page = pageRef.current;
      const source = page ? page.retitle(next) : retitleDocument(load.snapshot.source, next);
      if (source !== null) replaceSource(source);
      return source;
    },
    write: edits.write,
  });
  return { ...stageTitle, pageRef };
}
