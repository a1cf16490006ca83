import { useEffect, useEffectEvent, useRef } from 'react';
import type { Dictation } from '../../../client/speech/recording/dictationTypes.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { announce } from '../../../platform/overlays/announcements.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import { MicrophoneMenu } from './MicrophoneMenu.tsx';
import { attachPushToTalk } from './pushToTalk.ts';
import { useIsCovered } from './useIsCovered.ts';
import { TranscribingChip, VoiceErrorLine, VoiceLevelMeter, VoiceMemoRecordingChip } from './VoiceStatus.tsx';

export interface DictationControlsProps {
  dictation: Dictation;
  slotKey: string;
  /** Whether what is spoken here can go out as a memo. */
  offersMemo: boolean;
  /** The same function from one render to the next. */
  isPromptFocused(): boolean;
  focusPrompt(): void;
}

/** The microphone's share of the composer's bar, and its shortcut. */
export function DictationControls({
  dictation,
  slotKey,
  offersMemo,
  isPromptFocused,
  focusPrompt,
}: DictationControlsProps) {
  const say = useTranslate();
  const { desktop, voiceFloor } = useClient();
  const isOnCall = useStore(voiceFloor.snapshots) === 'call';
  const { phase, take, startedAtMs, stream, fault } = useStore(dictation.snapshots);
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
    return attachPushToTalk(document, controls, { isMac });
  }, [dictation, slotKey, isPromptFocused, desktop]);

  const isListening = phase === 'activating' || phase === 'recording';
  const isHere = take?.sourceSlotKey === slotKey;
  const control = useRef<HTMLButtonElement>(null);
  const isCovered = useIsCovered(control, isListening);
  // Another composer shows neither the words nor how loud they are.
  const isInSight = isHere && !isCovered;
  useEffect(() => (isInSight ? dictation.noteControls() : undefined), [dictation, isInSight]);

  const tell = useEffectEvent(() => {
    if (phase === 'recording') announce(say(text.listening));
    // The menu that a memo is begun from has gone.
    if (phase === 'recording' && document.activeElement === document.body) focusPrompt();
    if (phase === 'processing') announce(say(text.transcribing));
  });
  useEffect(() => {
    if (isHere) tell();
  }, [phase, isHere]);
  if (phase === 'processing' && isHere) return <TranscribingChip />;
  const isMemo = take?.intent === 'voice-memo';
  const Meter = isMemo ? VoiceMemoRecordingChip : VoiceLevelMeter;
  const stopLabel = say(isMemo ? text.stopRecording : text.stopDictating);
  return (
    <>
      {fault && isHere && <VoiceErrorLine fault={fault} />}
      {isListening && isHere && <Meter startedAtMs={startedAtMs} stream={stream} />}
      <IconButton
        ref={control}
        variant={isListening ? 'secondary' : 'ghost'}
        rounded
        size="lg"
        icon={isListening ? <Icon name="stop" variant="filled" /> : 'microphone'}
        aria-label={isListening ? stopLabel : say(text.dictate)}
        heldReason={isOnCall ? say(text.onCall) : undefined}
        onClick={({ detail: clicks }) => {
          if (isListening) dictation.stop();
          else dictation.start(slotKey);
          // Enter should send now, not press the button again. A user who started by keyboard stays on the button, to
          // stop the same way.
          if (isListening || clicks > 0) focusPrompt();
        }}
      />
      {offersMemo && phase === 'idle' && !isOnCall && (
        <MicrophoneMenu onRecordMemo={() => dictation.start(slotKey, 'voice-memo')} />
      )}
    </>
  );
}
