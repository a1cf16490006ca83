import { useEffect } from 'react';
import { useClient } from '../../../client/useClient.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import type { Dictation } from '../../../client/speech/dictation/dictationTake.ts';
import { text } from './messages.ts';
import { attachPushToTalk } from './pushToTalk.ts';
import { TranscribingChip, VoiceErrorLine, VoiceLevelMeter, VoiceMemoRecordingChip } from './VoiceStatus.tsx';

export interface DictationControlsProps {
  dictation: Dictation;
  slotKey: string;
  /** The same function from one render to the next. */
  isPromptFocused(): boolean;
}

/** The microphone's share of the composer's bar, and its shortcut. */
export function DictationControls({ dictation, slotKey, isPromptFocused }: DictationControlsProps) {
  const say = useTranslate();
  const { desktop, clock } = useClient();
  const { phase, take, duration, stream, error } = useStore(dictation.snapshots);
  useEffect(() => {
    const controls = () => {
      const now = dictation.snapshots.get().phase;
      return {
        isPromptFocused,
        isProcessing: now === 'processing',
        isRecording: now === 'recording',
        isActivating: now === 'activating',
        startDictation: () => dictation.start(slotKey),
        stopDictation: dictation.stop,
      };
    };
    const isMac = desktop.initialEnvironment.platform === 'mac';
    return attachPushToTalk(document, controls, { isMac, nowMs: () => clock.now() });
  }, [dictation, slotKey, isPromptFocused, desktop, clock]);

  if (phase === 'processing') return <TranscribingChip />;
  const isListening = phase !== 'idle';
  const Meter = take?.intent === 'voice-memo' ? VoiceMemoRecordingChip : VoiceLevelMeter;
  return (
    <>
      {error && <VoiceErrorLine error={error} />}
      {isListening && <Meter duration={duration} stream={stream} />}
      <IconButton
        variant="ghost"
        rounded
        size="lg"
        icon={isListening ? 'stop' : 'microphone'}
        aria-label={say(isListening ? text.stopDictating : text.dictate)}
        onClick={() => (isListening ? dictation.stop() : dictation.start(slotKey))}
      />
    </>
  );
}
