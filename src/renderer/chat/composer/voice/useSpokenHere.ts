import { useEffect, useEffectEvent, useRef } from 'react';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import type {
  Dictation,
  DictationIntent,
  DictationSnapshot,
} from '../../../client/speech/recording/dictationTypes.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';

const silent: CellView<Pick<DictationSnapshot, 'phase' | 'take'>> = createCell({ phase: 'idle', take: null });

/** What the microphone listens for in this composer, or null while it doesn't. */
export const useSpokenHere = (dictation: Dictation | undefined, slotKey: string): DictationIntent | null =>
  useStoreSelector(dictation?.snapshots ?? silent, ({ phase, take }) =>
    (phase === 'activating' || phase === 'recording') && take?.sourceSlotKey === slotKey ? take.intent : null,
  );

/** The last words for another composer, which the user has just left, hold nothing up here. */
export const isDictatedHere = (dictation: Dictation | undefined, slotKey: string): boolean => {
  const { phase = 'idle', take } = dictation?.snapshots.get() ?? {};
  return phase !== 'idle' && (take?.sourceSlotKey ?? slotKey) === slotKey;
};

/** As with files on their way, a prompt stays in the composer if the user writes on before its last words have come. */
export const isEditedSincePress = (dictation: Dictation, promptAtPress: string, prompt: string): boolean =>
  dictation.snapshots.get().take?.status !== 'delivered' && prompt !== promptAtPress;

/** A user who sends while speaking means the last words too. */
export function useSubmitAfterDictation(
  dictation: Dictation | undefined,
  slotKey: string,
  readPrompt: () => string,
  onSubmit: () => void,
): () => void {
  const isHeld = useRef(false);
  const promptAtPress = useRef('');
  const isDictating = () => isDictatedHere(dictation, slotKey);
  const follow = useEffectEvent(() => {
    if (dictation && isEditedSincePress(dictation, promptAtPress.current, readPrompt()))
      isHeld.current = false;
    if (!isHeld.current || isDictating()) return;
    isHeld.current = false;
    // Words may be missing, so the user looks at what has been heard before it goes out.
    if (!dictation?.snapshots.get().fault) onSubmit();
  });
  useEffect(() => dictation?.snapshots.subscribe(() => follow()), [dictation]);
  return () => {
    if (!isDictating()) return onSubmit();
    isHeld.current = true;
    promptAtPress.current = readPrompt();
    dictation?.stop();
  };
}
