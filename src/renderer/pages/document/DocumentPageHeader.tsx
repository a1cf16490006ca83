import { text as stageText } from '../../chat/stage/messages.ts';
import { FileKindIcon } from '../../platform/app-kit/icons/FileKindIcon.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { PageTitle } from '../PageTitle.tsx';
import { DocumentSaveStatus } from './DocumentSaveStatus.tsx';
import { DocumentShareSlot } from './DocumentShareSlot.tsx';
import type { DocumentPageState } from './useDocumentPage.ts';
import '../page.css';
import './document.css';

export function DocumentPageHeader(props: { page: DocumentPageState; titleId: string; dismiss(): void }) {
  const { page, titleId, dismiss } = props;
  const say = useTranslate();
  return (
    <header className="tamb-page-header">
      <FileKindIcon kind="document" size={24} />
      <div className="tamb-document-titles">
        <PageTitle id={titleId} {...page.stageTitle} />
        <DocumentSaveStatus save={page.save} onRetry={page.retrySave} />
      </div>
      <DocumentShareSlot
        locator={page.target.locator}
        document={page.document}
        title={page.stageTitle.title}
      />
      <IconButton variant="ghost" icon="x" aria-label={say(stageText.close)} onClick={dismiss} />
    </header>
  );
}
