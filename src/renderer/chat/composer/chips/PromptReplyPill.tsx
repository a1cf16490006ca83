import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { Message } from '../../../platform/messages/Message.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from '../messages.ts';
import './promptReplyPill.css';

export interface PromptReplyPillProps {
  /** Nothing when it is the user's own message. */
  author: string | null;
  preview: string;
  onOpen(): void;
  onClear(): void;
}

export function PromptReplyPill({ author, preview, onOpen, onClear }: PromptReplyPillProps) {
  const say = useTranslate();
  return (
    <section className="tamb-prompt-reply-pill" aria-label={preview}>
      <button type="button" aria-label={say(text.jumpToReplied)} onClick={onOpen}>
        <Icon name="reply" size="sm" />
      </button>
      {author !== null && (
        <strong>
          <Message id={text.replyingTo} components={{ 0: <bdi>{author}</bdi> }} />
        </strong>
      )}
      <span dir="auto">{preview}</span>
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
