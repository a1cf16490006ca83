import { memo, useId } from 'react';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { showEntry, useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { text } from './messages.ts';
import { ReplyQuoteBody } from './ReplyQuoteBody.tsx';
import { quotedPreviewOf } from './replyPreview.ts';

export interface ReplyQuotePillProps {
  targetId: string;
  quote: string | undefined;
  placement: 'sent' | 'received';
  /** Whether the message below it has reactions. */
  hasReactions?: boolean;
}

export const ReplyQuotePill = memo(function ReplyQuotePill({
  targetId,
  quote,
  placement,
  hasReactions = false,
}: ReplyQuotePillProps) {
  const say = useTranslate();
  const id = useId();
  const interactions = useTranscriptInteractions();
  return (
    <button
      id={id}
      type="button"
      className="tamb-reply-quote"
      aria-label={say(interactions.isEntryInScope(targetId) ? text.jump : text.openThread)}
      // The quote is part of the name, so that speech input finds the button by what it shows.
      aria-labelledby={`${id} ${id}-quote`}
      data-placement={placement}
      data-reacted={hasReactions || undefined}
      data-find-skip=""
      onClick={() => showEntry(interactions, targetId)}
    >
      <Icon name="reply" size="xs" className="tamb-reply-quote__lead" />
      <span id={`${id}-quote`} className="tamb-reply-quote__body">
        <ReplyQuoteBody
          preview={quotedPreviewOf(interactions.resolveEntry(targetId), quote)}
          variant="pill"
        />
      </span>
    </button>
  );
});
