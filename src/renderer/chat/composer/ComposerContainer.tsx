import { type KeyboardEvent, useEffect, useRef } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { KitIconButton } from '../../platform/app-kit/buttons/buttons.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { text } from '../messages.ts';
import { MessageInputFrame } from './MessageInputFrame.tsx';

export interface ComposerContainerProps {
  agentId: string;
  agentName: string;
  onSend: (prompt: string, draftId?: string) => void;
}

/** Where the user writes to a Bot. What isn't sent stays, for each Bot by itself. */
export function ComposerContainer({ agentId, agentName, onSend }: ComposerContainerProps) {
  const say = useTranslate();
  const { drafts } = useClient();
  const prompt = useStore(drafts.snapshotsFor(agentId));
  const field = useRef<HTMLTextAreaElement>(null);
  useEffect(() => field.current?.focus(), [agentId]);

  const isBlank = prompt.trim() === '';
  const send = () => {
    if (isBlank) return;
    onSend(prompt.trim(), drafts.takeDraft(agentId));
    field.current?.focus();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // While letters are being composed, Enter chooses among them.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    send();
  };
  return (
    <MessageInputFrame
      actions={
        <KitIconButton
          variant="primary"
          shape="circle"
          size="lg"
          icon="arrow-up"
          aria-label={say(text.send)}
          disabled={isBlank}
          onClick={send}
        />
      }
    >
      <textarea
        ref={field}
        className="tamb-prompt"
        rows={1}
        dir="auto"
        value={prompt}
        aria-label={say(text.messageTo, { name: agentName })}
        placeholder={say(text.messageTo, { name: agentName })}
        onChange={({ target }) => drafts.setDraftText(agentId, target.value)}
        onKeyDown={onKeyDown}
      />
    </MessageInputFrame>
  );
}
