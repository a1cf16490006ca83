import { RequestText } from '../../chat/answers/RequestCard.tsx';
import { SourceCard } from '../../chat/answers/SourceCard.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import type { LocalToolPermissionAsk } from '../../client/entries/localToolAsk.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

interface UseAppPermissionEntryProps {
  entryId: string;
  ask: LocalToolPermissionAsk;
  status: string;
}

/** An app on a computer of the user's that Bots may use from now on. */
export function UseAppPermissionEntry({ entryId, ask, status }: UseAppPermissionEntryProps) {
  const say = useTranslate();
  const { holdEntry } = useTranscriptInteractions();
  const target = visibleLineOf(ask.target);
  const app = ask.recipientName ? visibleLineOf(ask.recipientName) : target;
  return (
    <SourceCard
      name={app}
      icon={<Icon name="window-pointer-arrow" size="sm" aria-hidden />}
      label={app}
      status={status}
      // The name is the Bot's word for it.
      detail={app === target ? undefined : target}
      onClick={() => holdEntry?.(entryId, 'unless-pinned')}
    >
      <RequestText>{say(text.laterUses, { app: `\u2068${app}\u2069` })}</RequestText>
    </SourceCard>
  );
}
