import { useId } from 'react';
import {
  DEFAULT_VOICE_LANGUAGE,
  normalizeVoiceLanguage,
  VOICE_LANGUAGES,
} from '../../../foundation/model/bots/voiceSettings.ts';
import { useAction } from '../../client/actions/useAction.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSelect } from '../../platform/app-kit/fields/KitSelect.tsx';
import { SettingsField } from '../../platform/app-kit/info-pane/SettingsField.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export function VoiceLanguageRow({ agent, layout }: { agent: AgentRow; layout: 'card' | 'pane' }) {
  const { say, locale } = useTexts();
  const labelId = useId();
  const { dispatch, isPending, failure } = useAction(useClient().roster.setAgentVoice);
  const names = new Intl.DisplayNames([locale], { type: 'language' });
  const options = [
    { value: DEFAULT_VOICE_LANGUAGE, label: say(text.autoLanguage) },
    ...VOICE_LANGUAGES.map(({ id }) => ({ value: id, label: names.of(id) ?? id })),
  ];
  return (
    <SettingsField
      layout={layout}
      label={say(text.language)}
      labelId={labelId}
      description={failure ? <span role="alert">{say(text.notSaved)}</span> : undefined}
    >
      <KitSelect
        ariaLabelledBy={labelId}
        size="sm"
        hug
        placement="bottom-end"
        options={options}
        value={normalizeVoiceLanguage(agent.voiceLanguage)}
        readOnly={isPending}
        onValueChange={(language) => {
          if (language) dispatch(agent.id, { voiceLanguage: normalizeVoiceLanguage(language) });
        }}
      />
    </SettingsField>
  );
}
