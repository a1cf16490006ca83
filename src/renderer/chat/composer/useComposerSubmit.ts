import { use, useEffect, useEffectEvent, useRef } from 'react';
import type { PromptContent } from '../../client/rich-text/promptDocument.ts';
import { type ComposerDraft, hasContent } from '../../client/send/drafts/composerDraft.ts';
import { type ComposerPlace, slotKeyOf } from '../../client/send/drafts/slotKeys.ts';
import { logicalNonceOf } from '../../client/transcript/nonces.ts';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { appendToPrompt } from './appendToPrompt.ts';
import { useIsRebuildLocked } from '../../client/box/rebuild/useComputerRebuild.ts';
import { ComposerFeaturesContext } from './composerFeatures.ts';
import { clearReadNotice, composerRegistryOf } from './composerRegistry.ts';
import { draftOf } from './intake/fillComposer.ts';
import { sendAfterFiles } from './intake/sendAfterFiles.ts';
import { imageToSend } from './markup/markupStore.ts';
import { trimPrompt } from './trimPrompt.ts';
import type { ComposerPrompt } from './useComposerSends.ts';
import { type DictationSendMemory, deliverDictationTakeSend } from './voice/dictationSend.ts';
import { isDictatedHere, isEditedSincePress } from './voice/useSpokenHere.ts';

/** Sends what a composer holds, once its files and its dictation have come, and its marked image has been drawn. */
export function useComposerSubmit(place: ComposerPlace, onSend: (prompt: ComposerPrompt) => void) {
  const client = useClient();
  const { dictation, imageMarkup } = use(ComposerFeaturesContext);
  const isSendingPaused = useIsRebuildLocked();
  const memory = useRef<DictationSendMemory>({ lastSentTakeId: null, heldSendSlotKey: null });
  /**
   * If the user presses again while a marked image is drawn or the last words come, they mean the prompt as it is by
   * then.
   */
  const promptAtPress = useRef('');
  const { agentId, ...whereabouts } = place;
  const slotKey = slotKeyOf(place);
  const isSecondary = slotKey !== agentId;

  const hasMarks = () =>
    !isSecondary &&
    imageMarkup !== undefined &&
    imageToSend(imageMarkup.storeFor(agentId).read()) !== undefined;
  const isDictating = () => isDictatedHere(dictation, slotKey);

  /** The journal empties the draft, and with it the field. */
  const send = (draft: ComposerDraft) => {
    if (!hasContent(draft)) return;
    clearReadNotice(client, slotKey);
    const memo = dictation?.takeMemo(slotKey, draft.prompt);
    onSend({
      ...whereabouts,
      ...draft,
      ...trimPrompt(draft),
      draftSlotKey: slotKey,
      ...(memo && {
        onJournaled: ({ nonce }) => client.voiceMemos.noteMemo(logicalNonceOf(nonce), memo),
      }),
    });
    if (isSecondary) return;
    const { onSent } = composerRegistryOf(client);
    const tellFiller = onSent.get(agentId);
    onSent.delete(agentId);
    tellFiller?.();
  };

  const sendWithMarks = async () => {
    promptAtPress.current = draftOf(client, slotKey).prompt;
    const { sendMarkedImage } = await import('./intake/sendMarkedImage.ts');
    if (!imageMarkup) return;
    await sendMarkedImage(client, imageMarkup, agentId, {
      // As with files on their way, the prompt stays in the composer if the user writes on.
      isWanted: () => draftOf(client, slotKey).prompt === promptAtPress.current,
      send({ attachment, instructions }) {
        const draft = draftOf(client, slotKey);
        const content = appendToPrompt(draft, `${draft.prompt && '\n\n'}${instructions}`);
        send({ ...draft, richText: undefined, ...content, attachments: [...draft.attachments, attachment] });
      },
    });
  };

  const submit = (content?: PromptContent) => {
    if (isDictating()) {
      const { take } = dictation?.snapshots.get() ?? {};
      const isMemo = take?.intent === 'voice-memo' && take.sourceSlotKey === slotKey;
      if (!isMemo) memory.current.heldSendSlotKey = slotKey;
      promptAtPress.current = draftOf(client, slotKey).prompt;
      dictation?.stop({ thenSend: isMemo });
    } else
      sendAfterFiles(client, slotKey, () => {
        if (hasMarks()) reportOutcome('composer-image-edit', sendWithMarks());
        // `content` may hold the whole draft as it was before its files came, so only its text is taken.
        else if (content)
          send({ ...draftOf(client, slotKey), prompt: content.prompt, richText: content.richText });
        else send(draftOf(client, slotKey));
      });
  };

  const followDictation = useEffectEvent(() => {
    if (!dictation) return;
    const draft = draftOf(client, slotKey);
    const { take, fault } = dictation.snapshots.get();
    const heldMemo = take?.pendingSend && take.sourceSlotKey === slotKey ? take : null;
    const isHeldHere = heldMemo !== null || memory.current.heldSendSlotKey === slotKey;
    const isLeft = isHeldHere && isEditedSincePress(dictation, promptAtPress.current, draft.prompt);
    // Words may be missing, so the user looks at what has been heard before it goes out.
    if (isLeft || fault) memory.current.heldSendSlotKey = null;
    if (isLeft && heldMemo) return dictation.clearPendingSend(heldMemo.takeId);
    deliverDictationTakeSend(memory.current, {
      take,
      slotKey,
      isSecondary,
      isBlocked: isSendingPaused || isDictating(),
      isSendTakenOver: hasMarks(),
      canSend: hasContent(draft) || hasMarks(),
      hasAttachments: draft.attachments.length > 0,
      send: submit,
      clearPendingSend: dictation.clearPendingSend,
    });
  });
  useEffect(() => {
    followDictation();
    return dictation?.snapshots.subscribe(() => followDictation());
  }, [dictation, slotKey, isSendingPaused]);

  return submit;
}
