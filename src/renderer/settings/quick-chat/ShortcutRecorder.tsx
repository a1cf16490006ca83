import { type KeyboardEvent, useEffect, useState } from 'react';
import { isGlobalShortcut } from '../../../foundation/model/settings/globalShortcut.ts';
import { formatHotkeys } from '../../platform/input/hotkeyText.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Kbd } from '../../platform/ui-kit/text/Kbd.tsx';
import { text } from './messages.ts';
import { recordedKeys } from './recordedKeys.ts';
import './shortcutRecorder.css';

export interface ShortcutRecorderProps {
  shortcut: string;
  isMac: boolean;
  isRecording: boolean;
  onRecording(isRecording: boolean): void;
  /** What was pressed would take a key from other applications. */
  onRefused(): void;
  onRecorded(shortcut: string): void;
}

/** A button that shows keys. Pressed, it takes the next ones in their place. */
export function ShortcutRecorder(props: ShortcutRecorderProps) {
  const { shortcut, isMac, isRecording, onRecording, onRefused, onRecorded } = props;
  const say = useTranslate();
  const [pressed, setPressed] = useState('');
  const stop = () => {
    setPressed('');
    onRecording(false);
  };
  useEffect(() => () => onRecording(false), [onRecording]);

  const take = (event: KeyboardEvent) => {
    if (!isRecording || event.key === 'Tab') return;
    // Not even the settings may hear Escape now, or they would close.
    event.preventDefault();
    event.stopPropagation();
    const { keys, isWhole } = recordedKeys(event.nativeEvent);
    if (event.key === 'Escape') return stop();
    setPressed(isWhole ? '' : keys);
    if (!isWhole) return;
    if (!isGlobalShortcut(keys)) return onRefused();
    stop();
    onRecorded(keys);
  };
  return (
    <button
      type="button"
      className="tamb-shortcut-recorder"
      data-recording={isRecording || undefined}
      aria-label={say(text.changeShortcut)}
      aria-pressed={isRecording}
      onClick={() => onRecording(true)}
      onBlur={() => isRecording && stop()}
      onKeyDown={take}
      onKeyUp={(event) => {
        if (!isRecording) return;
        event.preventDefault();
        setPressed('');
      }}
    >
      <ShortcutKeys {...{ isMac }} shortcut={isRecording ? pressed : shortcut} />
      {isRecording && <span aria-hidden>…</span>}
    </button>
  );
}

/** A shortcut as its key caps, which have one order in every language. */
function ShortcutKeys({ shortcut, isMac }: { shortcut: string; isMac: boolean }) {
  const say = useTranslate();
  const [keys = []] = shortcut ? formatHotkeys(shortcut, isMac, say) : [];
  return (
    <span dir="ltr">
      <Kbd variant="keys" chipColor="primary" shortcut={keys.join('+')} />
    </span>
  );
}
