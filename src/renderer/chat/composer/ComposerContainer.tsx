import { memo, use } from 'react';
import { replyTargetOf } from '../../client/send/drafts/composerDraft.ts';
import { type ComposerPlace, slotKeyOf } from '../../client/send/drafts/slotKeys.ts';
import { useIsRebuildLocked } from '../../client/box/rebuild/useComputerRebuild.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import {
  BesideThreadContext,
  isFocusBesideThread,
  useViewedSessionId,
} from '../../client/selection/useViewedSessionId.ts';
import { DraftAttachments } from './DraftAttachments.tsx';
import { DraftReply } from './chips/DraftReply.tsx';
import { ComposerFeaturesContext } from './composerFeatures.ts';
import { ComposerNotice, WaitingRecovery } from './ComposerNotices.tsx';
import { CardPhotoBanner } from './CardPhotoBanner.tsx';
import { composerRegistryOf } from './composerRegistry.ts';
import { DraftComposer } from './DraftComposer.tsx';
import type { PromptEditorHandle } from './editor/editorOptions.ts';
import { GroupChatNotice } from './GroupChatNotice.tsx';
import { addFiles } from './intake/addFiles.ts';
import { setReplyTarget } from './intake/fillComposer.ts';
import { usePromptFromOutside } from './intake/usePromptFromOutside.ts';
import { MarkedImageChip } from './markup/MarkedImageChip.tsx';
import { createImageMarkupStore, imageToSend } from './markup/markupStore.ts';
import { text } from './messages.ts';
import type { ComposerPrompt } from './useComposerSends.ts';
import { useComposerSubmit } from './useComposerSubmit.ts';
import { useLiveDraft } from './useLiveDraft.ts';
import { useMenuOptions } from './useMenuOptions.ts';

const noMarkup = createImageMarkupStore();

export interface ComposerContainerProps extends ComposerPlace {
  agentName: string;
  /** False while something else lies over the chat. */
  isActive?: boolean;
  isDragOver?: boolean;
  /** Keep it the same function, or the composer renders for every streamed word. */
  onSend(prompt: ComposerPrompt): void;
}

/**
 * Where the user writes to a Bot. Everything in it comes from the draft of its place, so writing that draft fills it.
 */
export const ComposerContainer = memo(function ComposerContainer(props: ComposerContainerProps) {
  const { agentName, isActive = true, isDragOver, onSend, ...place } = props;
  const { agentId } = place;
  const slotKey = slotKeyOf(place);
  const sessionId = useViewedSessionId(agentId);
  const isMain = slotKey === agentId;
  const say = useTranslate();
  const client = useClient();
  const { drafts, roster } = client;
  const features = use(ComposerFeaturesContext);
  const isBesideThread = use(BesideThreadContext);
  const isRebuildLocked = useIsRebuildLocked();
  const markup = (isMain && features.imageMarkup?.storeFor(agentId)) || noMarkup;
  const submit = useComposerSubmit(place, onSend);
  const menus = useMenuOptions(agentId);

  const snapshots = drafts.snapshotsFor(slotKey);
  const { attachments, replyToId, replyQuote } = useStoreSelector(snapshots, ({ draft }) => ({
    attachments: draft?.attachments ?? [],
    ...replyTargetOf(draft),
  }));
  const isGroup = useStoreSelector(roster.snapshots, ({ agentsById }) => agentsById.get(agentId)?.isGroup);
  const hasMarks = useStoreSelector(markup.snapshots, (now) => imageToSend(now) !== undefined);
  const liveText = useLiveDraft(slotKey);

  const { fields } = composerRegistryOf(client);
  const strangersWords = usePromptFromOutside(client, slotKey);
  const register = (handle: PromptEditorHandle | null) => {
    if (handle) fields.set(slotKey, handle);
    else fields.delete(slotKey);
  };
  const endReply = () => setReplyTarget(client, slotKey, null);
  const label = say(place.taskId ? text.messageInThread : text.messageTo, { name: agentName });
  return (
    <>
      {isGroup && isMain && isActive && <GroupChatNotice key={`notice:${agentId}`} groupId={agentId} />}
      <WaitingRecovery agentId={agentId} slotKey={slotKey} />
      <ComposerNotice slotKey={slotKey} />
      <CardPhotoBanner {...{ slotKey, attachments }} />
      <DraftComposer
        key={slotKey}
        {...menus}
        {...{ slotKey, label, isDragOver }}
        placeholder={label}
        text={liveText}
        hasExtras={attachments.length > 0 || hasMarks}
        isSendingPaused={isRebuildLocked}
        catchesInput={isActive && !strangersWords.isLeftAlone}
        leavesInput={() => isFocusBesideThread() !== isBesideThread}
        isKeptUnfocused={strangersWords.isFilled}
        beginsAnother={(typed) => drafts.writeBeside(slotKey, typed)}
        leavesInitialFocus={isBesideThread}
        holdsInitialFocus={!isActive}
        dictation={features.dictation}
        offersMemo
        onHandle={register}
        onChange={(content) => drafts.setDraftText(slotKey, content)}
        onSubmit={submit}
        onFocusEnter={() => {
          strangersWords.noteUserThere();
          reportOutcome(
            'client-presence',
            client.desktop.signalBoxIntent({ agentId, intent: 'composer_focus' }),
          );
        }}
        onFiles={(files) =>
          reportOutcome('add-files', addFiles(client, features, { agentId, sessionId, slotKey }, files))
        }
        onEscape={() => {
          if (replyToId !== undefined) endReply();
          return replyToId !== undefined;
        }}
      >
        {replyToId !== undefined && (
          <DraftReply {...{ agentId, replyToId }} quote={replyQuote} onClear={endReply} />
        )}
        <DraftAttachments {...{ slotKey, attachments }} />
        <MarkedImageChip store={markup} />
      </DraftComposer>
    </>
  );
});
