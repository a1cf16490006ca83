import { useMemo } from 'react';
import type { PageViewerProps } from '../../chat/links/pageLinks.tsx';
import { CardStage } from '../../chat/stage/CardStage.tsx';
import { DocumentPage } from './DocumentPage.tsx';
import { DocumentPageHeader } from './DocumentPageHeader.tsx';
import { useDocumentPage } from './useDocumentPage.ts';

/** A document over the conversation or the library, as links and the library's rows open it. */
export function DocumentViewer(props: PageViewerProps) {
  const { title, groupChatId, surface, onClose } = props;
  const { storeId, id } = props.locator;
  const locator = useMemo(() => ({ storeId, documentId: id }), [storeId, id]);
  const page = useDocumentPage({ locator, title, groupChatId, surface });
  return (
    <CardStage
      title={page.stageTitle.title}
      header={({ titleId, dismiss }) => (
        <DocumentPageHeader page={page} titleId={titleId} dismiss={dismiss} />
      )}
      onClose={onClose}
    >
      <DocumentPage page={page} />
    </CardStage>
  );
}
