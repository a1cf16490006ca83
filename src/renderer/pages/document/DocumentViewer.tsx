import { useMemo } from 'react';
import type { PageViewerProps } from '../../chat/links/pageLinks.tsx';
import { CardStage } from '../../chat/stage/CardStage.tsx';
import { DocumentPage } from './DocumentPage.tsx';
import { DocumentPageHeader } from './DocumentPageHeader.tsx';
import { useDocumentPage } from './useDocumentPage.ts';

/** A document over the conversation, as links open it. */
export function DocumentViewer(props: PageViewerProps & { surface: 'chat_link' }) {
  const { title, groupChatId, onClose } = props;
  const { storeId, id } = props.locator;
  const locator = useMemo(() => ({ storeId, documentId: id }), [storeId, id]);
  const page = useDocumentPage({ locator, title, groupChatId, surface: 'chat' });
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
