import { useRef, useState } from 'react';
import { DEFAULT_VOICE_SPEED, normalizeVoiceSpeed } from '../../../foundation/model/bots/voiceSettings.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import type { AgentVoiceWrite } from './useAgentVoiceWrite.ts';
import { VOICE_SPEEDS } from './voices.ts';

const nearestStep = (speed: number): number =>
  VOICE_SPEEDS.reduce(
    (best, step, index) =>
      Math.abs(step - speed) < Math.abs((VOICE_SPEEDS[best] ?? 0) - speed) ? index : best,
    0,
  );

/**
 * The speed while it is dragged, and while it is saved. Of a quick run of changes, only the newest waiting one is
 * saved.
 */
export function useVoiceSpeedState(agent: AgentRow, { saveSpeed }: Pick<AgentVoiceWrite, 'saveSpeed'>) {
  const { voicePreview } = useClient();
  const [draft, setDraft] = useState<number | null>(null);
  /** Known at once: the key that drops a draft may also close the panel, and the slider then loses the focus. */
  const hasDraft = useRef(false);
  const [pending, setPending] = useState<{ speed: number } | null>(null);
  const newest = useRef<{ speed: number }>(null);
  const saves = useRef(Promise.resolve());

  const stored = normalizeVoiceSpeed(agent.voiceSpeed ?? DEFAULT_VOICE_SPEED);
  const committed = pending?.speed ?? stored;
  const shownIndex = draft ?? nearestStep(committed);
  const speedAt = (index: number) => VOICE_SPEEDS[index] ?? stored;
  return {
    shownIndex,
    speedAt,
    /** What a preview plays at. */
    liveSpeed: draft === null ? committed : speedAt(draft),
    draft(index: number) {
      hasDraft.current = true;
      setDraft(index);
      voicePreview.setSpeed(speedAt(index));
    },
    discardDraft() {
      hasDraft.current = false;
      setDraft(null);
      voicePreview.setSpeed(committed);
    },
    commit(index: number) {
      // Passing over the slider by keyboard must not round a speed that lies between its steps.
      if (!hasDraft.current) return;
      hasDraft.current = false;
      setDraft(null);
      const save = { speed: speedAt(index) };
      voicePreview.setSpeed(save.speed);
      if (save.speed === committed) return;
      newest.current = save;
      setPending(save);
      saves.current = saves.current.then(async () => {
        if (newest.current === save) await saveSpeed(save.speed);
        setPending((now) => (now === save ? null : now));
      });
    },
  };
}

export type VoiceSpeedState = ReturnType<typeof useVoiceSpeedState>;
