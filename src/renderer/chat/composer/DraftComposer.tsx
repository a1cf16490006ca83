import { type MouseEvent, type ReactNode, useCallback, useEffect, useEffectEvent, useRef } from 'react';
import type { PromptContent } from '../../client/rich-text/promptDocument.ts';
import { useClient } from '../../client/useClient.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useStatusText } from '../../platform/overlays/announcements.ts';
import { text as deliveryText } from '../entry-views/delivery/messages.ts';
import { AddFilesButton } from './intake/AddFilesButton.tsx';
import { composerRegistryOf } from './composerRegistry.ts';
import type { PromptEditorHandle } from './editor/editorOptions.ts';
import { composerSeedOf } from './field/composerSeed.ts';
import { attachGlobalPaste, attachTypeToFocus } from './intake/documentInput.ts';
import { PromptField, type PromptFieldProps } from './field/PromptField.tsx';
import { MessageInputFrame } from './MessageInputFrame.tsx';
import { text } from './messages.ts';
import { useAccessFlag } from '../../client/account/access.ts';
import type { Dictation } from '../../client/speech/recording/dictationTypes.ts';
import { DictationControls } from './voice/DictationControls.tsx';
import { text as voiceText } from './voice/messages.ts';
import { useSpokenHere } from './voice/useSpokenHere.ts';

export interface DraftComposerProps
  extends Omit<PromptFieldProps, 'onSubmit' | 'onFiles' | 'isVoiceSessionActive'> {
  /** What stands above the text: the reply, the attachments. */
  children?: ReactNode;
  /** Whether there is something to send even without text. */
  hasExtras: boolean;
  isSendingPaused: boolean;
  /** Takes what is typed and pasted anywhere in the window. */
  catchesInput: boolean;
  /** Whether another composer takes that input now. */
  leavesInput?(): boolean;
  isDragOver?: boolean | undefined;
  dictation?: Dictation | undefined;
  offersMemo?: boolean;
  onSubmit(content: PromptContent): void;
  onFiles(files: File[]): void;
  /** The focus has come from outside the composer. */
  onFocusEnter?(): void;
}

/**
 * The frame, the field and the buttons, over any store of text. A key press renders it again only when a button must
 * change.
 */
export function DraftComposer(props: DraftComposerProps) {
  const {
    children,
    hasExtras,
    isSendingPaused,
    catchesInput,
    leavesInput,
    isDragOver,
    dictation,
    offersMemo = false,
    onSubmit,
    onFocusEnter,
    ...field
  } = props;
  const { text: live, pendingSeed } = field;
  const say = useTranslate();
  const client = useClient();
  const isMac = client.desktop.initialEnvironment.platform === 'mac';
  const frame = useRef<HTMLDivElement>(null);
  const handle = useRef<PromptEditorHandle>(null);
  const { waitingPrompts } = composerRegistryOf(client);
  const waiting = useStoreSelector(waitingPrompts, (all) => all.get(field.slotKey)?.prompt);
  const { hasContent, hasLines, waitsForFiles } = useStoreSelector(live, (content) => ({
    hasContent: composerSeedOf(content, pendingSeed).hasContent,
    hasLines: content.prompt.includes('\n'),
    // If the user writes on, the prompt stays in the field instead of going out.
    waitsForFiles: content.prompt === waiting,
  }));
  useStatusText(waitsForFiles ? say(deliveryText.sending) : null);

  const takeFiles = useEffectEvent(field.onFiles);
  const fieldOf = useEffectEvent(() => (leavesInput?.() ? null : handle.current));
  useEffect(() => {
    if (!catchesInput) return;
    const listening = new AbortController();
    attachTypeToFocus(() => fieldOf(), { isMac }, listening.signal);
    attachGlobalPaste(() => fieldOf(), { isMac, onFiles: (files) => takeFiles(files) }, listening.signal);
    return () => listening.abort();
  }, [catchesInput, isMac]);

  const isPromptFocused = useCallback(() => frame.current?.contains(document.activeElement) ?? false, []);
  const isSpeechHidden = useAccessFlag('speechUiHidden');
  const spoken = useSpokenHere(dictation, field.slotKey);
  const submit = () => {
    if (isSendingPaused) return;
    // Once the user has changed a seed, the changed text is what the field holds.
    onSubmit(composerSeedOf(live.get(), pendingSeed && { ...pendingSeed, yieldsToLiveText: true }).seed);
  };
  /** A press beside the text focuses the field. */
  const focusField = (event: MouseEvent) => {
    if (event.target !== event.currentTarget) return;
    event.preventDefault();
    handle.current?.focusEnd();
  };

  return (
    <MessageInputFrame
      ref={frame}
      isExpanded={hasLines || hasExtras}
      isDragOver={isDragOver}
      onMouseDown={focusField}
      onFocus={({ currentTarget, relatedTarget }) =>
        currentTarget.contains(relatedTarget) || onFocusEnter?.()
      }
    >
      {children}
      <PromptField
        {...field}
        {...(spoken === 'voice-memo' && { placeholder: say(voiceText.speakThenSend) })}
        onSubmit={submit}
        isVoiceSessionActive={() => (dictation?.snapshots.get().phase ?? 'idle') !== 'idle'}
        onHandle={(next) => {
          handle.current = next;
          field.onHandle(next);
        }}
      />
      <div className="tamb-composer__bar" onMouseDown={focusField}>
        <AddFilesButton
          onFiles={(files) => {
            field.onFiles(files);
            // Or Enter would open the picker again.
            handle.current?.focus();
          }}
        />
        {dictation && !isSpeechHidden && (
          <DictationControls
            dictation={dictation}
            slotKey={field.slotKey}
            offersMemo={offersMemo}
            isPromptFocused={isPromptFocused}
            focusPrompt={() => handle.current?.focus()}
          />
        )}
        <IconButton
          variant="primary"
          rounded
          size="lg"
          icon="arrow-up"
          aria-label={say(waitsForFiles ? deliveryText.sending : text.send)}
          isPending={waitsForFiles}
          disabled={!hasContent && !hasExtras && !spoken}
          heldReason={isSendingPaused ? say(text.sendingPaused) : undefined}
          onClick={() => {
            submit();
            handle.current?.focus();
          }}
        />
      </div>
    </MessageInputFrame>
  );
}
