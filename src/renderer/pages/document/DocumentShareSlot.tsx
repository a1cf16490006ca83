import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { documentLinkOf } from '../../../foundation/model/links/documentLinks.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { DocumentShareControl } from '../sharing/DocumentShareControl.tsx';
import { text } from './messages.ts';
import type { DocumentLoad } from './useDocumentLoad.ts';
import './document.css';

export interface DocumentShareSlotProps {
  locator: DocumentLocator;
  document: Pick<DocumentLoad, 'load' | 'noteShareChanged'>;
  title: string;
}

/** At the end of the header: who may see the document, or the way to its page on the website. */
export function DocumentShareSlot({ locator, document, title }: DocumentShareSlotProps) {
  const { load, noteShareChanged } = document;
  const say = useTranslate();
  const open = useLinkOpener();
  if (load.kind === 'loading' || load.kind === 'idle')
    return <span className="tamb-document-share-holder" aria-hidden />;
  if (load.kind === 'ready' && load.share)
    return <DocumentShareControl share={load.share} {...{ locator, title }} onChanged={noteShareChanged} />;
  return (
    <IconButton
      variant="ghost"
      icon="arrow-right-up"
      aria-label={say(text.openFullPage)}
      onClick={() => open(documentLinkOf(locator))}
    />
  );
}
