import { type KeyboardEvent, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { SpotlightSettings } from '../../client/preferences/quickChatSettings.ts';
import type { QuickChatDrafts } from '../../client/send/quickChatDrafts.ts';
import type { WrittenPrompt } from '../../client/send/writtenPrompts.ts';
import type { DesktopClient } from '../../client/transport/desktopClient.ts';
import { rosterPhotoUrl } from '../../../contracts/host/rosterPhotoUrl.ts';
import { AvatarMark } from '../../platform/app-kit/avatar/AvatarMark.tsx';
import { avatarColorOf, avatarShapeOf } from '../../../foundation/model/bots/botLooks.ts';
import { pasteIntoPlainField } from '../../chat/composer/intake/pasteIntoPlainField.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { isSendKey } from '../../platform/input/sendKey.ts';
import { isKeyHandled } from '../../platform/input/unusedEscape.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { FileInput } from '../../platform/ui-kit/fields/FileInput.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { FileTiles } from './FileTiles.tsx';
import type { MainBot } from './mainBot.ts';
import { text } from './messages.ts';
import { useLeftPrompt } from './useLeftPrompt.ts';
import { type StagingCalls, useStagedFiles } from './useStagedFiles.ts';
import './quickChat.css';
import { isComposingKey } from '../../platform/input/composingKey.ts';

export interface QuickChatProps {
  store: SpotlightSettings;
  desktop: StagingCalls & Pick<DesktopClient, 'subscribe' | 'objectToRestart'>;
  readBot(): Promise<MainBot | null>;
  left: Pick<QuickChatDrafts, 'read' | 'write'>;
  /** Resolves when the prompt is safe. */
  write(prompt: WrittenPrompt): Promise<void>;
}

/** One line to the main Bot. What is written stays until it is sent, also while the window is away. */
export function QuickChat({ store, desktop, readBot, left, write }: QuickChatProps) {
  const say = useTranslate();
  const { phase, presentationId } = useStore(store.presentation);
  const [bot, setBot] = useState<MainBot | null>(null);
  const [prompt, setPrompt] = useState('');
  const [failure, setFailure] = useState<string | null>(null);
  const files = useStagedFiles(desktop);
  const field = useRef<HTMLTextAreaElement>(null);
  const picker = useRef<HTMLInputElement>(null);
  const { keep, leave, noteTyping, bring } = useLeftPrompt({
    left,
    field,
    files,
    setPrompt,
    onAccountLeft: () => setFailure(null),
  });
  const leaveFiles = useEffectEvent(leave);
  useEffect(() => leaveFiles(), [files.staged]);
  const hasContent = prompt.trim() !== '' || files.staged.length > 0 || files.isStaging;

  useEffect(() => {
    store.setReady(true);
    return () => store.setReady(false);
  }, [store]);
  const goAway = useEffectEvent(() => {
    // The user types as soon as the window is back. Focusing the field only then would miss the first letters.
    field.current?.focus();
    leave();
  });
  const objectOverFiles = useEffectEvent(() => {
    if (files.isStaging) reportOutcome('quick-chat', desktop.objectToRestart());
  });
  // Files that have arrived are stored, but a restart would lose the others.
  useEffect(() => desktop.subscribe({ 'restart-planned': () => objectOverFiles() }), [desktop]);
  const addFiles = (added: readonly File[]) =>
    files.add(added, { storeUploads: bot?.isServerHosted !== false });
  const take = async (found: MainBot | null) => {
    setBot(found);
    await bring(found?.accountSlot ?? null);
  };
  const takeRead = useEffectEvent(take);
  useEffect(() => {
    if (phase === 'hidden') goAway();
    if (phase === 'dismissing') {
      // Next time, typing replaces the text that was put away. A user who only looks at another program writes on.
      if (document.hasFocus()) field.current?.select();
      return store.finishDismiss(presentationId);
    }
    readBot()
      .then((found) => takeRead(found))
      .catch((error: unknown) => captureError(error, { area: 'quick-chat' }));
  }, [store, phase, presentationId, readBot]);

  const dismissOnEscape = useEffectEvent((event: globalThis.KeyboardEvent) => {
    if (event.key === 'Escape' && !isKeyHandled(event) && !isComposingKey(event)) store.beginDismiss();
  });
  useEffect(() => {
    const listening = new AbortController();
    addEventListener('keydown', (event) => dismissOnEscape(event), { signal: listening.signal });
    return () => listening.abort();
  }, []);

  useEffect(() => {
    const listening = new AbortController();
    const comeBack = () => {
      field.current?.focus();
      store.takeFocusBack();
    };
    for (const end of ['change', 'cancel'])
      picker.current?.addEventListener(end, comeBack, { signal: listening.signal });
    return () => listening.abort();
  }, [store]);

  const measure = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return;
      const observer = new ResizeObserver(() => store.setHeight(element.offsetHeight));
      observer.observe(element);
      return () => observer.disconnect();
    },
    [store],
  );

  const isSending = useRef(false);
  /** Its files belong to the prompt that is being stored. */
  const isLeaving = useRef(false);
  const send = async () => {
    if (!hasContent || isSending.current) return;
    isSending.current = true;
    try {
      const to = bot ?? (await readBot());
      // The text in the field may be another account's.
      await take(to);
      const standing = field.current?.value ?? '';
      const written = standing.trim();
      // A file that is still on its way goes along. If it can't be taken, the notice says why, and the user decides.
      if (!(await files.whenStaged())) return;
      const attachments = files.toSend();
      if (written === '' && attachments.length === 0) return;
      if (!to) return setFailure(say(text.noBot));
      isLeaving.current = true;
      await write({
        accountSlot: to.accountSlot,
        agentId: to.id,
        sessionId: to.sessionId,
        prompt: written,
        attachments,
        nonce: await keep({ prompt: standing, attachments }),
        writtenAtMs: Date.now(),
      });
      store.noteWritten();
      // The user may have typed on while a file was on its way.
      flushSync(() => setPrompt((now) => (now.trim() === written ? '' : now)));
      files.forget(attachments);
      leave();
      setFailure(null);
      store.beginDismiss();
    } catch (error) {
      captureError(error, { area: 'quick-chat', level: 'warning' });
      setFailure(say(text.notSent, { name: bot?.name ?? '' }));
    } finally {
      isSending.current = false;
      isLeaving.current = false;
    }
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (!isSendKey(event.nativeEvent)) return;
    event.preventDefault();
    void send();
  };

  const placeholder = bot ? say(text.messageBot, { name: bot.name }) : say(text.messageMainBot);
  const note = failure ?? files.notice;
  return (
    <main
      ref={measure}
      className="tamb-quick-chat"
      data-failed={failure !== null || undefined}
      onDragOver={(event) => event.dataTransfer.types.includes('Files') && event.preventDefault()}
      onDrop={(event) => {
        const dropped = [...event.dataTransfer.files];
        // Words go where they are dropped.
        if (dropped.length === 0) return;
        event.preventDefault();
        addFiles(dropped);
      }}
    >
      <div>
        <FileTiles
          files={files.staged}
          onRemove={(path) => {
            if (isLeaving.current) return;
            files.remove(path);
            // The pressed button goes with its file.
            field.current?.focus();
          }}
        />
        <div className="tamb-quick-chat__line">
          {bot && (
            <AvatarMark
              avatarKey={bot.id}
              shape={avatarShapeOf(bot)}
              color={avatarColorOf(bot)}
              photoUrl={bot.avatarPhoto ? rosterPhotoUrl(bot.avatarPhoto) : null}
              fillPx={32}
            />
          )}
          <textarea
            ref={field}
            className="tamb-quick-chat__prompt"
            rows={1}
            dir="auto"
            value={prompt}
            aria-label={placeholder}
            placeholder={placeholder}
            onChange={({ target }) => {
              setPrompt(target.value);
              noteTyping();
              setFailure(null);
            }}
            onKeyDown={onKeyDown}
            onPaste={(event) => pasteIntoPlainField(event, addFiles)}
          />
          <IconButton
            variant="ghost"
            rounded
            size="lg"
            icon="plus"
            aria-label={say(text.addFiles)}
            onClick={() => {
              store.holdOpen();
              picker.current?.click();
            }}
          />
          <FileInput ref={picker} multiple onPick={addFiles} />
          <IconButton
            variant="ghost"
            rounded
            size="lg"
            icon="chat-bubble"
            aria-label={say(text.openChat)}
            disabled={!bot}
            onClick={() => bot && store.openChat(bot.id)}
          />
          <IconButton
            variant="primary"
            rounded
            size="lg"
            icon="arrow-up"
            aria-label={say(text.send)}
            disabled={!hasContent}
            onClick={() => void send()}
          />
        </div>
        {note && (
          <p className="tamb-quick-chat__note" role="alert">
            <Icon name="exclamation-circle" size="xs" />
            {note}
          </p>
        )}
      </div>
    </main>
  );
}
