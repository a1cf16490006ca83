import { useEffect, useState } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { TrainingOutcome } from '../../client/offers/dataSharing.ts';
import { useAccessFlag } from '../../client/account/access.ts';
import { useTrainingSetting } from '../../client/offers/useDataSharing.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSwitch } from '../../platform/app-kit/fields/KitSwitch.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import './dataSharing.css';
import { PrivacyPolicyNote } from './headers.tsx';
import { text } from './messages.ts';
import { useDataSharingCopy } from './servedCopy.ts';

/** The choice about data sharing, if the user has one, and what some accounts have to be told about their data. */
export function DataSharingSection() {
  const say = useTranslate();
  const copy = useDataSharingCopy('orvo_bot_data_sharing_settings_copy');
  const { setTrainingAllowed, noteSettingShown } = useTrainingSetting();
  useEffect(noteSettingShown, [noteSettingShown]);
  const setting = shownValue(useStore(useClient().dataSharing.trainingSetting));
  const [saving, setSaving] = useState<'none' | 'pending' | TrainingOutcome>('none');
  const needsDisclaimer = useAccessFlag('privacyDisclaimerRequired');
  if (!setting && !needsDisclaimer) return null;

  const toggle = async (isAllowed: boolean) => {
    setSaving('pending');
    setSaving(await setTrainingAllowed(isAllowed));
  };
  const failures = { 'not-permitted': text.notPermitted, failed: text.settingNotSaved };
  const title = copy.text('setting_title');
  return (
    <SettingsSection anchorId="privacy">
      {setting && (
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
      )}
      {needsDisclaimer && (
        <SettingLine
          description={
            <span className="tamb-privacy-note">
              <PrivacyPolicyNote copy={copy} />
            </span>
          }
        />
      )}
    </SettingsSection>
  );
}
