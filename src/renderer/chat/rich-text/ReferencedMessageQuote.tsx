import { useContext } from 'react';
import { OpeningPill } from '../chips/referencePills.tsx';
import { PageLinksContext, type PageLocator, usePageDialog } from '../links/pageLinks.tsx';
import type { RichTextReference } from './firstReference.ts';
import { RichTextQuote } from './RichTextDocument.tsx';

export interface ReferencedMessageQuoteProps {
  locator: PageLocator;
  reference: RichTextReference;
  onUserBubble?: boolean;
}

/** The canvas that a message refers to, and what it quotes from there. */
export function ReferencedMessageQuote({
  locator,
  reference: { title, quote },
  onUserBubble,
}: ReferencedMessageQuoteProps) {
  const canOpen = useContext(PageLinksContext) !== null;
  const dialog = usePageDialog({ kind: 'canvas', locator, title });
  return (
    <div className="tamb-referenced-quote">
      <OpeningPill
        iconName="file-text"
        label={title || locator.id}
        title=""
        variantClassName="tamb-pill--page"
        open={canOpen ? dialog.open : undefined}
      />
      {quote && <RichTextQuote nodes={[{ type: 'text', text: quote }]} onUserBubble={onUserBubble} />}
      {dialog.portal}
    </div>
  );
}
