import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import type { ReadState } from '../../../../foundation/resources/readState.ts';
import { useReach } from '../../../client/box/reach.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { focusComposer } from '../../composer/intake/fillComposer.ts';
import type { ViewedChat } from '../useSteadyAgent.ts';
import { EmptyChat } from './EmptyChat.tsx';
import { text } from './messages.ts';
import { stageTroubleOf } from './readTrouble.ts';
import './transcriptPlaceholder.css';
import { useIsThreadMissing } from './useIsThreadMissing.ts';
import { useRetry } from './useRetry.ts';

/** Stands in the place of a conversation without rows. */
export function TranscriptPlaceholder({ chat, read }: { chat: ViewedChat; read: ReadState<unknown> }) {
  if (useIsThreadMissing(chat)) return <ThreadMissing chat={chat} />;
  if (read.status === 'loading') return <TranscriptLoading />;
  return read.status === 'failed' ? <TranscriptFailed chat={chat} /> : <EmptyChat chat={chat} />;
}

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

function ThreadMissing({ chat: { agent, name } }: { chat: ViewedChat }) {
  const say = useTranslate();
  const client = useClient();
  const button = useRef<HTMLButtonElement>(null);
  // The composer has gone, and the focus with it, unless the main chat beside the thread has the focus.
  useEffect(() => {
    if (document.activeElement === document.body) button.current?.focus();
  }, []);
  const leave = () => {
    client.agentTasks.closeThread(agent.id);
    requestAnimationFrame(() => focusComposer(client, agent.id));
  };
  const leaveUnasked = useEffectEvent(() => {
    if (client.selection.isResumed()) leave();
  });
  // Nobody has asked for a thread that only opened because it was open the last time, so it closes.
  useLayoutEffect(() => leaveUnasked(), []);
  return (
    <div className="tamb-transcript-unread" role="alert">
      <Icon name="chat-bubble" size={24} color="tertiary" />
      <KitText level="heading3">{say(text.threadMissing)}</KitText>
      <KitText color="secondary">{say(text.threadMissingDetail, { name })}</KitText>
      <Button ref={button} onClick={leave}>
        {say(text.closeThread)}
      </Button>
    </div>
  );
}

export function TranscriptFailed({ chat }: { chat: ViewedChat }) {
  const say = useTranslate();
  const retry = useRetry(chat);
  const { icon, title, detail, retryLabel } = stageTroubleOf(useReach(chat.agent));
  return (
    <div className="tamb-transcript-unread" role="alert">
      <Icon name={icon} size={24} color="tertiary" />
      <KitText level="heading3">{say(title)}</KitText>
      {detail && <KitText color="secondary">{say(detail, { name: chat.name })}</KitText>}
      {retryLabel && <Button onClick={retry}>{say(retryLabel)}</Button>}
    </div>
  );
}
