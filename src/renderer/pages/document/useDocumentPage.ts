import { useEffect, useMemo } from 'react';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import type { DocumentText, DocumentTextState } from '../../client/library/documentText.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { StageTitle } from '../PageTitle.tsx';
import { useOpenedReport } from '../useOpenedReport.ts';
import { type EditEngagement, type EngagementContext, useEditEngagement } from './editEngagement.ts';
import { type DocumentLoad, useDocumentLoad } from './useDocumentLoad.ts';

export interface DocumentPageTarget {
  locator: DocumentLocator;
  /** Shown until the text's own title is known. */
  title: string;
  groupChatId?: string | undefined;
  surface: EngagementContext['surface'];
}

/** A document in the large view: what its header, its text and whatever stands beside them share. */
export interface DocumentPageState {
  target: DocumentPageTarget;
  document: DocumentLoad;
  text: DocumentText;
  save: DocumentTextState['save'];
  stageTitle: StageTitle;
  engagement: EditEngagement;
  retrySave(): void;
}

export function useDocumentPage(target: DocumentPageTarget): DocumentPageState {
  const { groupChatId, surface } = target;
  const { storeId, documentId } = target.locator;
  const { documentTexts, pageTitles } = useClient();
  const locator = useMemo(() => ({ storeId, documentId }), [storeId, documentId]);
  const text = useMemo(() => documentTexts.textOf(locator), [documentTexts, locator]);
  const { title, save } = useStore(text.state);
  const context: EngagementContext = {
    ref: { artifactType: 'document', storeId, documentId },
    surface,
    inGroupChat: groupChatId !== undefined,
  };
  useOpenedReport(context);
  const engagement = useEditEngagement(context);
  const rename = (next: string) => {
    engagement.attempt('title', true);
    return text.retitle(next);
  };
  const document = useDocumentLoad(locator, groupChatId);
  const { load, request } = document;
  useEffect(() => documentTexts.openPage(locator), [documentTexts, locator]);
  useEffect(() => request(), [request]);
  useEffect(() => {
    if (save === 'saved') engagement.saved({ artifactType: 'document', storeId, documentId });
  }, [save, engagement, storeId, documentId]);
  return {
    target,
    document,
    text,
    save,
    stageTitle: {
      title: title ?? pageTitles.titleOf({ kind: 'document', ...locator }) ?? target.title,
      // A document's title stands in its text, so to rename it is to change the text.
      rename: load.kind === 'ready' && load.canEdit ? { reportsFailure: false, rename } : null,
    },
    engagement,
    retrySave: () => void text.save({ isAskedFor: true }),
  };
}
