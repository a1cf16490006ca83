import { KitButton } from '../../platform/app-kit/buttons/buttons.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import './transcriptPlaceholder.css';

/** Grey shapes where the messages will stand. */
export function TranscriptLoading() {
  const say = useTranslate();
  return (
    <div className="tamb-transcript-placeholder" role="status" aria-label={say(text.loading)}>
      <i data-role="user" />
      <i />
      <i />
      <i data-role="user" />
      <i />
    </div>
  );
}

export function TranscriptUnread({ name, onRetry }: { name: string; onRetry: () => void }) {
  const say = useTranslate();
  return (
    <div className="tamb-transcript-unread" role="alert">
      <KitText weight="medium">{say(text.unread)}</KitText>
      <KitText color="secondary">{say(text.unreadDetail, { name })}</KitText>
      <KitButton onClick={onRetry}>{say(text.tryAgain)}</KitButton>
    </div>
  );
}
