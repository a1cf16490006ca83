import { type KeyboardEvent, useEffect, useMemo, useState } from 'react';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import type { AgentVoiceWrite } from './useAgentVoiceWrite.ts';
import type { VoiceSpeedState } from './useVoiceSpeedState.ts';
import { AgentVoiceAssignments } from './voiceAssignments.ts';
import { VoicePreviewButton } from './VoicePreviewButton.tsx';
import { VOICE_SPEEDS, voicesWith } from './voices.ts';
import './voiceSettings.css';

export interface VoicePickerProps {
  agent: AgentRow;
  write: AgentVoiceWrite;
  speed: VoiceSpeedState;
}

/** All voices, each with a preview. One of them is in the tab order; the arrows move to the others. */
export function VoicePicker({ agent, write, speed }: VoicePickerProps) {
  const say = useTranslate();
  const { roster, voicePreview } = useClient();
  const agents = useStoreSelector(roster.snapshots, ({ agentsById }) => agentsById);
  const taken = useMemo(() => AgentVoiceAssignments.forAgent(agents.values(), agent.id), [agents, agent.id]);
  const voices = voicesWith(say(text.defaultVoice));
  const stored = agent.voiceId ?? '';
  // A newer version may have given the Bot a voice that isn't listed here.
  const chosen = voices.some(({ id }) => id === stored) ? stored : '';
  const [focused, setFocused] = useState(chosen);
  // Nobody listens to a voice that they no longer see.
  useEffect(() => voicePreview.stop, [voicePreview]);

  const onKeyDown = (event: KeyboardEvent<HTMLUListElement>) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const at = voices.findIndex(({ id }) => id === focused);
    const next = voices.at((at + step) % voices.length);
    if (!next) return;
    setFocused(next.id);
    event.currentTarget.querySelector<HTMLElement>(`[data-voice="${next.id}"]`)?.focus();
  };
  return (
    <ul className="tamb-voice-picker" aria-label={say(text.voices)} onKeyDown={onKeyDown}>
      {voices.map(({ id, name }) => {
        const users = taken.get(id);
        return (
          <li key={id}>
            <button
              type="button"
              data-voice={id}
              aria-pressed={id === chosen}
              tabIndex={id === focused ? 0 : -1}
              onFocus={() => setFocused(id)}
              onClick={() => {
                if (id !== stored) write.pick(id);
              }}
            >
              <KitText level="body2">{name}</KitText>
              {users && (
                <KitText level="label" color="tertiary" truncate>
                  {say(text.usedBy, { names: users.map((other) => other.name).join(', ') })}
                </KitText>
              )}
              {id === chosen && <Icon name="check" size="sm" />}
            </button>
            <VoicePreviewButton
              label={name}
              voiceId={id}
              isTabStop={id === focused}
              speed={speed.liveSpeed}
            />
          </li>
        );
      })}
    </ul>
  );
}

/** Saved once the slider is let go. */
export function VoiceSpeedRow({ speed }: { speed: VoiceSpeedState }) {
  const say = useTranslate();
  const { shownIndex } = speed;
  const shown = say(text.speedOf, { speed: speed.speedAt(shownIndex) });
  return (
    <label className="tamb-voice-speed">
      <KitText level="body2">{say(text.speed)}</KitText>
      <input
        type="range"
        min={0}
        max={VOICE_SPEEDS.length - 1}
        value={shownIndex}
        aria-valuetext={shown}
        onChange={(event) => speed.draft(event.currentTarget.valueAsNumber)}
        onPointerCancel={speed.discardDraft}
        onKeyDown={(event) => {
          if (event.key === 'Escape') speed.discardDraft();
        }}
        onPointerUp={(event) => speed.commit(event.currentTarget.valueAsNumber)}
        onKeyUp={(event) => speed.commit(event.currentTarget.valueAsNumber)}
        onBlur={(event) => speed.commit(event.currentTarget.valueAsNumber)}
      />
      <KitText level="body2" color="secondary" numeric aria-hidden>
        {shown}
      </KitText>
    </label>
  );
}
