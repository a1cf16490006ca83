import { useCallback, useEffect, useMemo, useRef } from 'react';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import type { StageTitle } from '../PageTitle.tsx';
import type { DocumentText } from './documentText.ts';
import { type EditEngagement, type EngagementContext, useEditEngagement } from './editEngagement.ts';
import { useDocumentTitleBinding } from './titleBinding.ts';
import { type DocumentLoad, useDocumentLoad } from './useDocumentLoad.ts';
import { type DocumentEdits, useDocumentSave } from './useDocumentSave.ts';

export interface DocumentPageTarget {
  locator: DocumentLocator;
  /** Until the text's own is known. */
  title: string;
  groupChatId?: string | undefined;
  surface: EngagementContext['surface'];
}

/** A document in the large view: what its header, its text and whatever stands beside them share. */
export interface DocumentPageState {
  target: DocumentPageTarget;
  document: DocumentLoad;
  edits: DocumentEdits;
  stageTitle: StageTitle;
  engagement: EditEngagement;
  /** The open text registers itself. */
  attach(text: DocumentText | null): void;
  retrySave(): void;
}

export function useDocumentPage(target: DocumentPageTarget): DocumentPageState {
  const { title, groupChatId, surface } = target;
  const { storeId, documentId } = target.locator;
  const locator = useMemo(() => ({ storeId, documentId }), [storeId, documentId]);
  const engagement = useEditEngagement({
    ref: { artifactType: 'document', storeId, documentId },
    surface,
    inGroupChat: groupChatId !== undefined,
  });
  const document = useDocumentLoad(locator, groupChatId);
  const open = useRef<DocumentText>(null);
  const edits = useDocumentSave(locator, (saved) => engagement.saved({ artifactType: 'document', ...saved }));
  const { request, replaceSource } = document;
  useEffect(() => request(), [request]);

  const { write, noteShown } = edits;
  const noteShownText = useCallback<DocumentEdits['noteShown']>(
    (version, isAnew) => {
      noteShown(version, isAnew);
      // Its title may have been changed elsewhere.
      if (!isAnew) replaceSource(version.source);
    },
    [noteShown, replaceSource],
  );
  const writeTitle = useCallback(
    async (source: string) => {
      const outcome = await write(source);
      open.current?.noteSaved(source, outcome);
      return outcome;
    },
    [write],
  );
  const { pageRef, ...stageTitle } = useDocumentTitleBinding({
    document,
    edits: { ...edits, write: writeTitle },
    locator,
    title,
  });
  const attach = useCallback(
    (text: DocumentText | null) => {
      open.current = text;
      pageRef.current = text;
    },
    [pageRef],
  );
  return {
    target,
    document,
    edits: { ...edits, noteShown: noteShownText },
    stageTitle,
    engagement,
    attach,
    retrySave: () => open.current?.retrySave(),
  };
}
