import { useContext, useState } from 'react';
import { OpeningPill } from '../chips/referencePills.tsx';
import { PageLinkDialog, PageLinksContext, type PageLocator } from '../links/pageLinks.tsx';
import { useShownTranscript } from '../references/shownTranscript.ts';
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
  const groupChatId = useShownTranscript()?.groupChatId;
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div className="tamb-referenced-quote">
      <OpeningPill
        iconName="file-text"
        label={title || locator.id}
        title=""
        variantClassName="tamb-pill--page"
        open={canOpen ? () => setIsOpen(true) : undefined}
      />
      {quote && <RichTextQuote nodes={[{ type: 'text', text: quote }]} onUserBubble={onUserBubble} />}
      {isOpen && (
        <PageLinkDialog
          page={{ kind: 'canvas', locator, title }}
          {...{ title, groupChatId }}
          onClose={() => setIsOpen(false)}
        />
      )}
    </div>
  );
}
