import { type KeyboardEvent, useEffect, useEffectEvent, useRef } from 'react';
import { useLauncherActions, useLauncherState } from '../../client/launcher/useLauncher.ts';
import { creationSlotKey, NEW_CHAT_SLOT_KEY } from '../../client/send/drafts/slotKeys.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { isKitLayerOpen } from '../../platform/overlays/openSurfaces.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { composerRegistryOf, showComposerNotice } from '../composer/composerRegistry.ts';
import { ChatDropOverlay } from '../composer/intake/ChatDropOverlay.tsx';
import { useFileDrop } from '../composer/intake/useFileDrop.ts';
import { ChatInputDock } from '../transcript/ChatInputDock.tsx';
import '../transcript/chatScreen.css';
import { firstMessageOf, type LaunchIntent } from './firstMessage.ts';
import { launchGroup } from './launchGroup.ts';
import { launchSingleRecipient } from './launchRecipient.ts';
import { isTeammateFlowOn, launchTeamBot } from './launchTeamBot.ts';
import { launchTeammate } from './launchTeammate.ts';
import { text } from './messages.ts';
import './newChat.css';
import { NewChatBar } from './NewChatBar.tsx';
import { NewChatComposer } from './NewChatComposer.tsx';
import { NewChatStage } from './NewChatStage.tsx';
import { type LaunchTarget, newChatTargetOf } from './recipients.ts';
import { endStaging } from './staging.ts';
import { useNewChatRecipients } from './useNewChatRecipients.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';
import { isKeyHandled } from '../../platform/input/unusedEscape.ts';

/** Stands in the chat's place from "New chat" until there is a conversation to show. */
export function NewChatLauncher() {
  const say = useTranslate();
  const client = useClient();
  const launcher = useLauncherActions();
  const { staged } = useLauncherState();
  const { opening, createBotRequest } = useStoreSelector(client.launcher.snapshots, (now) => now, Object.is);
  const chosen = useNewChatRecipients(opening.isGroupMode);
  const input = useRef<HTMLInputElement>(null);
  const isStaged = staged !== null;
  const [onlyOne, ...others] = chosen.recipients;
  const slotKey = staged ? creationSlotKey(staged.clientNonce) : NEW_CHAT_SLOT_KEY;
  const { isDragOver, dropHandlers } = useFileDrop({ agentId: null, slotKey });

  const { enterGroupMode } = chosen;
  useEffect(() => {
    if (opening.isGroupMode) enterGroupMode();
  }, [opening, enterGroupMode]);
  useEffect(() => {
    if (!isStaged) input.current?.focus();
  }, [opening, isStaged]);
  const { waitingPrompts } = composerRegistryOf(client);
  // A message that waits for its files was meant for those who were chosen when the user pressed send.
  useEffect(
    () => () =>
      waitingPrompts.update((all) => new Map([...all].filter(([key]) => key !== NEW_CHAT_SLOT_KEY))),
    [chosen.recipients, waitingPrompts],
  );
  const makeTeammate = useEffectEvent(() => {
    // A creation that has failed still stands, and would keep any other from beginning.
    if (staged?.outcome === 'failed') endStaging(client, staged, 'edit');
    reportOutcome('agent_launch', launchTeammate(client, { name: '' }));
  });
  useEffect(() => {
    // Ending a failed try renders at once, which no effect may do.
    if (createBotRequest && launcher.takeCreateBotRequest()) queueMicrotask(() => makeTeammate());
  }, [createBotRequest, launcher]);

  const launch = (target: LaunchTarget, intent: LaunchIntent) => {
    const { phase, creation } = client.launcher.snapshots.get();
    // A second Enter may come before the screen has followed the first.
    if (phase !== 'choosing' || creation) return;
    showComposerNotice(client, NEW_CHAT_SLOT_KEY, null);
    const first = firstMessageOf(client, intent);
    if (target.kind === 'group')
      return reportOutcome('agent_launch', launchGroup(client, target.recipients, first));
    const { recipient } = target;
    if (recipient.kind === 'new' && recipient.name === '')
      return reportOutcome('agent_launch', launchTeammate(client, { name: '' }));
    // So that "Edit" finds the name again, should the Bot not come about.
    if (recipient.kind === 'new') chosen.add(recipient);
    reportOutcome('agent_launch', launchSingleRecipient(client, recipient, first));
  };
  const send = () => {
    if (!client.drafts.hasUnsentDraft(NEW_CHAT_SLOT_KEY)) return;
    // Half a name beside the chosen ones stands for one more recipient.
    const isNaming = (input.current?.value ?? '').trim() !== '';
    const target = isNaming ? null : newChatTargetOf(chosen.recipients, undefined, true);
    if (target) return launch(target, 'send');
    const lack = chosen.recipients.length > 0 && !isNaming ? text.addTeamBot : text.chooseFirst;
    showComposerNotice(client, NEW_CHAT_SLOT_KEY, say(lack));
    // The send button first moves the focus into the message.
    queueMicrotask(() => input.current?.focus());
  };
  const closeOnEscape = ({ key, nativeEvent }: KeyboardEvent) => {
    if (key !== 'Escape' || isKeyHandled(nativeEvent) || isComposingKey(nativeEvent) || isKitLayerOpen())
      return;
    if (staged?.outcome === 'failed') endStaging(client, staged, 'edit');
    else launcher.close();
  };

  return (
    <main
      className="tamb-chat tamb-new-chat"
      aria-label={say(text.newChat)}
      onKeyDown={closeOnEscape}
      {...dropHandlers}
    >
      {staged ? (
        <NewChatStage staged={staged} />
      ) : (
        <NewChatBar
          chosen={chosen}
          inputRef={input}
          onCommit={(target) => launch(target, 'open')}
          onNewTeamBot={() =>
            reportOutcome(
              'agent_launch',
              isTeammateFlowOn(client) ? launchTeammate(client, { name: '' }) : launchTeamBot(client),
            )
          }
          onClose={launcher.close}
        />
      )}
      <ChatInputDock inputDockRef={null}>
        <NewChatComposer
          agentId={onlyOne?.kind === 'agent' && others.length === 0 ? onlyOne.id : null}
          recipients={chosen.recipients}
          {...{ slotKey, isStaged, isDragOver }}
          label={staged ? say(text.messageTo, { name: staged.name }) : say(text.firstMessage)}
          onSubmit={send}
        />
      </ChatInputDock>
      {isDragOver && <ChatDropOverlay />}
    </main>
  );
}
