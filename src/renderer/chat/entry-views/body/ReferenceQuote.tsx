import { memo } from 'react';
import { firstRichTextReference } from '../../rich-text/firstReference.ts';
import { ReferencedMessageQuote } from '../../rich-text/ReferencedMessageQuote.tsx';

export interface ReferenceQuoteProps {
  richText: string | undefined;
  onUserBubble?: boolean;
}

export const ReferenceQuote = memo(function ReferenceQuote({
  richText,
  onUserBubble = false,
}: ReferenceQuoteProps) {
  const reference = firstRichTextReference(richText);
  if (!reference?.storeId) return null;
  const locator = { storeId: reference.storeId, id: reference.canvasId };
  return <ReferencedMessageQuote {...{ locator, reference, onUserBubble }} />;
});
