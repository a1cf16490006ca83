import { isCommandKey } from '../../../platform/input/commandKey.ts';

/** A press that lasts longer than this records only while it is held. */
const HOLD_MS = 500;

export interface PushToTalkControls {
  isPromptFocused(): boolean;
  isProcessing: boolean;
  isRecording: boolean;
  isActivating: boolean;
  startDictation(): void;
  stopDictation(): void;
}

/**
 * A tap on the shortcut starts dictation and the next one stops it; holding it records until it is let go. The events
 * say how long that was: a busy page hears of a key late.
 */
export function attachPushToTalk(
  document: Document,
  controls: () => PushToTalkControls,
  { isMac }: { isMac: boolean },
): () => void {
  let press: { downAtMs: number } | null = null;

  const release = (atMs: number) => {
    const wasHeld = press !== null && atMs - press.downAtMs >= HOLD_MS;
    press = null;
    if (wasHeld && controls().isRecording) controls().stopDictation();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.defaultPrevented || !isCommandKey(event, 'd', { isMac })) return;
    const { isPromptFocused, isProcessing, isRecording, isActivating, startDictation, stopDictation } =
      controls();
    if (!isPromptFocused()) return;
    event.preventDefault();
    if (event.repeat || isProcessing) return;
    if (isRecording || isActivating) return stopDictation();
    startDictation();
    press = { downAtMs: event.timeStamp };
  };
  const onKeyUp = ({ key, timeStamp }: KeyboardEvent) => {
    if (key.toLowerCase() === 'd' || key === (isMac ? 'Meta' : 'Control')) release(timeStamp);
  };

  const listening = new AbortController();
  const { signal } = listening;
  // Listens in the capture phase, before the editor takes Control+D for "delete".
  document.addEventListener('keydown', onKeyDown, { signal, capture: true });
  document.addEventListener('keyup', onKeyUp, { signal });
  document.defaultView?.addEventListener('blur', ({ timeStamp }) => release(timeStamp), { signal });
  return () => {
    listening.abort();
    release(performance.now());
  };
}
