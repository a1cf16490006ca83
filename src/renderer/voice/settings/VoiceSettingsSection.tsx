import { useId } from 'react';
import { useAccessFlag } from '../../client/account/access.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { KitSelectTrigger } from '../../platform/app-kit/fields/KitSelect.tsx';
import { KitPopover } from '../../platform/app-kit/floating/KitPopover.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../platform/app-kit/info-pane/sections.tsx';
import { SettingsField } from '../../platform/app-kit/info-pane/SettingsField.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { useAgentVoiceWrite } from './useAgentVoiceWrite.ts';
import { useVoiceSpeedState } from './useVoiceSpeedState.ts';
import { VoiceLanguageRow } from './VoiceLanguageRow.tsx';
import { VoicePicker, VoiceSpeedRow } from './VoicePicker.tsx';
import { voicesWith } from './voices.ts';

interface RowProps {
  agent: AgentRow;
  layout: 'card' | 'pane';
}

export interface VoiceSettingsSectionProps extends RowProps {
  /** The voices stand there at once, without a button that opens them. */
  isVoiceInline?: boolean;
}

/** How a Bot sounds, on calls and when it is read aloud. */
export const VoiceSettingsSection = ({ isVoiceInline, ...row }: VoiceSettingsSectionProps) => (
  <>
    {isVoiceInline ? <InlineVoicePicker agent={row.agent} /> : <VoicePickerRow {...row} />}
    <VoiceLanguageRow {...row} />
  </>
);

/** The section of a Bot's details. */
export function VoiceChatPaneSection({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const headingId = useId();
  if (useAccessFlag('speechUiHidden')) return null;
  return (
    <InfoPaneSection heading={say(text.voiceChat)} headingId={headingId}>
      <InfoPaneCardList labelledBy={headingId}>
        <VoiceSettingsSection agent={agent} layout="pane" />
      </InfoPaneCardList>
    </InfoPaneSection>
  );
}

function VoicePickerRow({ agent, layout }: RowProps) {
  const say = useTranslate();
  const labelId = useId();
  const write = useAgentVoiceWrite(agent.id);
  const speed = useVoiceSpeedState(agent, write);
  const defaultName = say(text.defaultVoice);
  const name = voicesWith(defaultName).find(({ id }) => id === agent.voiceId)?.name ?? defaultName;
  return (
    <SettingsField
      layout={layout}
      label={say(text.voice)}
      labelId={labelId}
      description={write.hasFailed && <span role="alert">{say(text.notSaved)}</span>}
    >
      <KitPopover.Root>
        <KitPopover.Trigger
          render={
            <KitSelectTrigger size="sm" aria-label={`${say(text.voice)}: ${name}`}>
              {name}
            </KitSelectTrigger>
          }
        />
        <KitPopover.Popup placement="bottom-end" aria-labelledby={labelId}>
          <div className="tamb-voice-menu">
            <VoiceSpeedRow speed={speed} />
            <VoicePicker {...{ agent, write, speed }} />
          </div>
        </KitPopover.Popup>
      </KitPopover.Root>
    </SettingsField>
  );
}

function InlineVoicePicker({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const write = useAgentVoiceWrite(agent.id);
  const speed = useVoiceSpeedState(agent, write);
  return (
    <>
      <VoiceSpeedRow speed={speed} />
      <VoicePicker {...{ agent, write, speed }} />
      {write.hasFailed && (
        <KitText level="label" color="secondary" role="alert">
          {say(text.notSaved)}
        </KitText>
      )}
    </>
  );
}
