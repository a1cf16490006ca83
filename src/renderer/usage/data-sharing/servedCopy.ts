import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { isUnknownRecord, textEntriesOf } from '../../../foundation/validate/records.ts';
import { useDynamicConfig } from '../../client/experiments/featureGates.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text as settingText } from '../../settings-rows/messages.ts';
import { text } from './messages.ts';

/** What stands in for a text that the backend leaves out. */
const ownCopy = {
  limits_consent_title: text.limitsTitle,
  limits_consent_body: text.limitsBody,
  one_time_consent_title: text.oneTimeTitle,
  one_time_consent_body: text.oneTimeBody,
  result_reset_title: text.resetTitle,
  result_reset_body: text.resetBody,
  result_saved_title: text.savedTitle,
  result_saved_body: text.savedBody,
  privacy_link_accessibility_label: text.privacyLabel,
  setting_title: settingText.dataSharing,
  setting_body: settingText.dataSharingDetail,
} as const satisfies Record<string, MessageId>;

/** The words of the offer, which the backend can change without a new version of the app. */
export interface DataSharingCopy {
  text(key: keyof typeof ownCopy): string;
  /** The sentence about privacy, whose end is the link. */
  servedPrivacyLink(): { lead: string; text: string } | null;
}

export function useDataSharingCopy(
  config: 'orvo_bot_training_opt_in_upsell_copy' | 'orvo_bot_data_sharing_settings_copy',
): DataSharingCopy {
  const say = useTranslate();
  const served = useDynamicConfig(config, (value) =>
    textEntriesOf(isUnknownRecord(value) ? value.texts : null),
  );
  return {
    text: (key) => served[key] || say(ownCopy[key]),
    servedPrivacyLink() {
      const { privacy_link_lead: lead, privacy_link_text: linkText } = served;
      return lead && linkText ? { lead, text: linkText } : null;
    },
  };
}
