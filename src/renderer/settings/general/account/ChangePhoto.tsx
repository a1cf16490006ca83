import { useState } from 'react';
import type { Candidate } from '../../../avatars/editor/crop.ts';
import { CropStage } from '../../../avatars/editor/CropStage.tsx';
import { exportAvatarPng } from '../../../avatars/editor/imagePipeline.ts';
import { pickCandidate } from '../../../avatars/editor/pickCandidate.ts';
import { useAvatarImageActions } from '../../../avatars/imageActions.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { KitNotice } from '../../../platform/app-kit/banner/KitNotice.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitDialog } from '../../../platform/app-kit/dialog/KitDialog.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Dialog } from '../../../platform/ui-kit/dialog/Dialog.tsx';
import {
  runWithSettingsNotice,
  settingsFailureText,
  useShowSettingsNotice,
} from '../../../settings-rows/notices.tsx';
import { text } from './messages.ts';
import { useProfileEdits } from './useProfileEdits.ts';

export function ChangePhoto() {
  const say = useTranslate();
  const showNotice = useShowSettingsNotice();
  const { pickFile } = useAvatarImageActions();
  const [picked, setPicked] = useState<Candidate | null>(null);
  const picking = useAction(() =>
    runWithSettingsNotice(() => pickCandidate(pickFile).then(setPicked), showNotice),
  );
  return (
    <>
      <Button isPending={picking.isPending} onClick={() => picking.dispatch()}>
        {say(text.changePhoto)}
      </Button>
      {picked && <PhotoDialog picked={picked} onClose={() => setPicked(null)} />}
    </>
  );
}

function PhotoDialog({ picked, onClose }: { picked: Candidate; onClose(): void }) {
  const say = useTranslate();
  const { savePhoto } = useProfileEdits();
  const [crop, setCrop] = useState(picked.crop);
  const saving = useAction(async () => {
    await savePhoto(await exportAvatarPng(picked.source, crop));
    onClose();
  });
  // A user who left during the save would think that the photo was stored.
  const leave = () => saving.isPending || onClose();
  return (
    <KitDialog open size="sm" initialFocus="first-control" onClose={leave}>
      <Dialog.Header>
        <Dialog.Title>{say(text.photoTitle)}</Dialog.Title>
        <Dialog.Close iconSize={16} />
      </Dialog.Header>
      <Dialog.Content>
        <CropStage candidate={{ ...picked, crop }} onCrop={setCrop} />
        {saving.failure !== null && (
          <KitNotice role="alert" sentiment="danger" title={settingsFailureText(saving.failure)} />
        )}
      </Dialog.Content>
      <Dialog.Actions>
        <Button variant="ghost" disabled={saving.isPending} onClick={onClose}>
          {say(text.cancel)}
        </Button>
        <Button variant="primary" isPending={saving.isPending} onClick={() => saving.dispatch()}>
          {say(text.save)}
        </Button>
      </Dialog.Actions>
    </KitDialog>
  );
}
