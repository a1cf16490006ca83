import { useEffect } from 'react';
import { WaitingRecovery } from '../../chat/composer/ComposerNotices.tsx';
import { ChatDropOverlay } from '../../chat/composer/intake/ChatDropOverlay.tsx';
import { draftOf, focusComposer } from '../../chat/composer/intake/fillComposer.ts';
import { useFileDrop } from '../../chat/composer/intake/useFileDrop.ts';
import { SendRefusalNotice } from '../../chat/composer/SendRefusalNotice.tsx';
import { trimPrompt } from '../../chat/composer/trimPrompt.ts';
import { useComposerSends } from '../../chat/composer/useComposerSends.ts';
import { NewChatComposer } from '../../chat/new-chat/NewChatComposer.tsx';
import { useMainSessionId } from '../../client/selection/useViewedSessionId.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { hasContent } from '../../client/send/drafts/composerDraft.ts';
import { NEW_TASK_SLOT_KEY as slotKey } from '../../client/send/drafts/slotKeys.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { BotPicker, type ComposerTarget } from './BotPicker.tsx';
import { text } from './messages.ts';
import './taskComposer.css';

/** A request goes to the Bot's own chat. Its draft is stored like any other, and comes back when it is refused. */
export function TaskComposerGroup({ target, onSent }: { target: ComposerTarget; onSent(): void }) {
  const say = useTranslate();
  const client = useClient();
  const { isGone = false } = target;
  const agentId = target.bot.id;
  const { name } = useAgentLabel(target.bot);
  const sends = useComposerSends({
    id: agentId,
    name,
    sessionId: useMainSessionId(agentId),
  });
  const { isDragOver, dropHandlers } = useFileDrop({ agentId: null, slotKey });
  useEffect(() => focusComposer(client, slotKey), [client]);

  function send() {
    const draft = draftOf(client, slotKey);
    if (isGone || !hasContent(draft)) return;
    const content = trimPrompt(draft);
    let sentNonce = '';
    sends.actions.sendPrompt({
      ...draft,
      ...content,
      draftSlotKey: slotKey,
      sendPage: 'tasks',
      onJournaled({ nonce }) {
        sentNonce = nonce;
        client.taskSubmissions.note({ ...content, agentId, nonce });
      },
      onRefused: () => client.taskSubmissions.drop(sentNonce),
    });
    onSent();
  }

  return (
    <div role="group" className="tamb-task-composer" aria-label={say(text.newTask)} {...dropHandlers}>
      <SendRefusalNotice sends={sends} title={say(text.notSent, { name })} />
      <WaitingRecovery agentId={agentId} slotKey={slotKey} />
      {isGone && <KitNotice sentiment="warning" role="alert" title={say(text.botGone)} />}
      <BotPicker target={target} onDone={() => focusComposer(client, slotKey)} />
      <NewChatComposer
        {...{ slotKey, isDragOver }}
        agentId={isGone ? null : agentId}
        label={isGone ? say(text.newTask) : say(text.newTaskFor, { name })}
        isStaged={false}
        onSubmit={send}
      />
      {isDragOver && <ChatDropOverlay />}
    </div>
  );
}
