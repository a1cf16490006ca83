import { useEffect, useEffectEvent, useRef } from 'react';
import type { Dictation } from '../../../client/speech/dictation/dictationTake.ts';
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
}

/** The microphone's share of the composer's bar, and its shortcut. */
export function DictationControls({
  dictation,
  slotKey,
  offersMemo,
  isPromptFocused,
}: DictationControlsProps) {
  const say = useTranslate();
  const { desktop, clock, voiceFloor } = useClient();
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
    return attachPushToTalk(document, controls, { isMac, nowMs: () => clock.now() });
  }, [dictation, slotKey, isPromptFocused, desktop, clock]);

  const isListening = phase === 'activating' || phase === 'recording';
  const control = useRef<HTMLButtonElement>(null);
  const isCovered = useIsCovered(control, isListening);
  useEffect(() => (isCovered ? undefined : dictation.noteControls()), [dictation, isCovered]);

  const isHere = take?.sourceSlotKey === slotKey;
  const tell = useEffectEvent(() => {
    if (phase === 'recording') announce(say(text.listening));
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
        onClick={() => (isListening ? dictation.stop() : dictation.start(slotKey))}
      />
      {offersMemo && phase === 'idle' && !isOnCall && (
        <MicrophoneMenu onRecordMemo={() => dictation.start(slotKey, 'voice-memo')} />
      )}
    </>
  );
}
