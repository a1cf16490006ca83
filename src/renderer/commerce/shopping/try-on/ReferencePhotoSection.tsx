import { useEffect, useState } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { SettingCard } from '../../../settings-rows/SettingCard.tsx';
import { SettingsSection } from '../../../settings-rows/SettingsSection.tsx';
import { text } from './messages.ts';
import { ReferencePhotoDialog } from './ReferencePhotoDialog.tsx';
import './tryOn.css';

/** Shown to users who have given a photo to try products on. */
export function ReferencePhotoSection() {
  const say = useTranslate();
  const { userProfile } = useClient();
  const [isChoosing, setChoosing] = useState(false);
  const removal = useAction(userProfile.removeSelfie);
  useEffect(() => void userProfile.load(), [userProfile]);
  const selfie = shownValue(useStore(userProfile.snapshots))?.selfie;
  if (!selfie) return null;
  const close = () => setChoosing(false);
  return (
    <SettingsSection anchorId="reference-photo">
      <SettingCard
        anchorId="reference-photo"
        description={say(text.photoNote)}
        failure={removal.failure !== null && say(text.removeFailed)}
      >
        <img className="tamb-reference-photo__small" src={selfie.imageUrl} alt="" draggable={false} />
        <Button disabled={removal.isPending} onClick={() => setChoosing(true)}>
          {say(text.retake)}
        </Button>
        <Button variant="ghost" isPending={removal.isPending} onClick={() => removal.dispatch()}>
          {say(text.remove)}
        </Button>
        {isChoosing && <ReferencePhotoDialog onSaved={close} onClose={close} />}
      </SettingCard>
    </SettingsSection>
  );
}
