import { useId } from 'react';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { Message } from '../../../platform/messages/Message.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { ReplyQuoteBody } from '../../entry-views/reply-quote/ReplyQuoteBody.tsx';
import type { ReplyPreview } from '../../entry-views/reply-quote/replyPreview.ts';
import { text } from '../messages.ts';
import './promptReplyPill.css';

export interface PromptReplyPillProps {
  /** Null when it is the user's own message. */
  author: string | null;
  /** Null while the message isn't loaded. */
  preview: ReplyPreview | null;
  onOpen(): void;
  onClear(): void;
}

export function PromptReplyPill({ author, preview, onOpen, onClear }: PromptReplyPillProps) {
  const say = useTranslate();
  const previewId = useId();
  return (
    <section className="tamb-prompt-reply-pill" aria-labelledby={previewId}>
      <button type="button" aria-label={say(text.jumpToReplied)} onClick={onOpen} />
      {author !== null && (
        <strong>
          <Message id={text.replyingTo} components={{ 0: <bdi>{author}</bdi> }} />
        </strong>
      )}
      <span id={previewId}>
        {preview ? <ReplyQuoteBody preview={preview} variant="card" /> : say(text.repliedMessage)}
      </span>
      <IconButton
        variant="ghost"
        rounded
        size="sm"
        icon="x"
        aria-label={say(text.cancelReply)}
        onClick={onClear}
      />
    </section>
  );
}
