import { useEffect, useState } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { TrainingOutcome } from '../../client/offers/dataSharing.ts';
import { useTrainingSetting } from '../../client/offers/useDataSharing.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSwitch } from '../../platform/app-kit/fields/KitSwitch.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import { text } from './messages.ts';
import { useDataSharingCopy } from './servedCopy.ts';

/** Nothing where it isn't the user's to choose. */
export function DataSharingSection() {
  const say = useTranslate();
  const copy = useDataSharingCopy('orvo_bot_data_sharing_settings_copy');
  const { setTrainingAllowed, noteSettingShown } = useTrainingSetting();
  useEffect(noteSettingShown, [noteSettingShown]);
  const setting = shownValue(useStore(useClient().dataSharing.trainingSetting));
  const [saving, setSaving] = useState<'none' | 'pending' | TrainingOutcome>('none');
  if (!setting) return null;

  const toggle = async (isAllowed: boolean) => {
    setSaving('pending');
    setSaving(await setTrainingAllowed(isAllowed));
  };
  const failures = { 'not-permitted': text.notPermitted, failed: text.settingNotSaved };
  const title = copy.text('setting_title');
  return (
    <SettingsSection anchorId="privacy">
      <SettingCard
        anchorId="data-sharing"
        label={title}
        description={copy.text('setting_body')}
        failure={(saving === 'failed' || saving === 'not-permitted') && say(failures[saving])}
      >
        <KitSwitch
          label={title}
          isChecked={setting === 'allowed'}
          isDisabled={saving === 'pending'}
          onToggle={(isAllowed) => void toggle(isAllowed)}
        />
      </SettingCard>
    </SettingsSection>
  );
}
