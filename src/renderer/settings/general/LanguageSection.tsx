import { useAction } from '../../client/actions/useAction.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import { LanguagePicker } from './LanguagePicker.tsx';
import { text } from './messages.ts';
import { SpellCheckSetting } from './SpellCheckSetting.tsx';
import { TimeZoneSetting } from './TimeZoneSetting.tsx';

export const LanguageSection = () => (
  <SettingsSection anchorId="language-and-region">
    <LanguageSetting />
    <TimeZoneSetting />
    <SpellCheckSetting />
  </SettingsSection>
);

function LanguageSetting() {
  const say = useTranslate();
  const { language } = useClient();
  const { preference } = useStore(language.snapshots);
  const { dispatch, isPending, failure } = useAction(language.setPreference);
  return (
    <SettingCard anchorId="language" failure={failure !== null && say(text.notSaved)}>
      <LanguagePicker preference={preference} onPreferenceChange={dispatch} disabled={isPending} />
    </SettingCard>
  );
}
