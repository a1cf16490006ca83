import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { phraseGap } from '../../../foundation/messages/joinPhrasePieces.ts';
import type { AllowedTraining, DataSharingPrompt } from '../../client/offers/dataSharing.ts';
import {
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { Message } from '../../platform/messages/Message.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { DataSharingCopy } from './servedCopy.ts';

const Header = ({ title, body }: { title: string; body: string }) => (
  <KitDialogHeader>
    <KitDialogTitle size="lg" weight="medium">
      {title}
    </KitDialogTitle>
    <KitDialogDescription level="body2" color="secondary">
      {body}
    </KitDialogDescription>
  </KitDialogHeader>
);

export const ConsentHeader = ({ prompt, copy }: { prompt: DataSharingPrompt; copy: DataSharingCopy }) =>
  prompt === 'usage-limit' ? (
    <Header title={copy.text('limits_consent_title')} body={copy.text('limits_consent_body')} />
  ) : (
    <Header title={copy.text('one_time_consent_title')} body={copy.text('one_time_consent_body')} />
  );

export const ResultHeader = ({ allowed, copy }: { allowed: AllowedTraining; copy: DataSharingCopy }) =>
  allowed.usageResetPerformed ? (
    <Header title={copy.text('result_reset_title')} body={copy.text('result_reset_body')} />
  ) : (
    <Header title={copy.text('result_saved_title')} body={copy.text('result_saved_body')} />
  );

/** Where to read how the user's data is handled. */
export function PrivacyPolicyNote({ copy }: { copy: DataSharingCopy }) {
  const served = copy.servedPrivacyLink();
  const link = (
    <a
      href={outsideAddresses.privacyPolicy}
      target="_blank"
      rel="noopener noreferrer"
      aria-label={copy.text('privacy_link_accessibility_label')}
    >
      {served?.text}
    </a>
  );
  if (!served) return <Message id={text.privacyNote} components={{ 0: link }} />;
  return (
    <>
      {served.lead} {link}
    </>
  );
}

export function PrivacyNote({ copy }: { copy: DataSharingCopy }) {
  const { say, locale } = useTexts();
  return (
    <KitText as="p" level="body2" color="secondary" className="tamb-privacy-note">
      {say(text.trainingNote)}
      {phraseGap(locale)}
      <PrivacyPolicyNote copy={copy} />
    </KitText>
  );
}
