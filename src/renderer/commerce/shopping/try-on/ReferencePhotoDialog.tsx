import { useRef, useState } from 'react';
import { useAction } from '../../../client/actions/useAction.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitDialogAction, KitDialogActions } from '../../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialog,
  KitDialogBody,
  KitDialogClose,
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from '../../../platform/app-kit/dialog/KitDialog.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { FileInput } from '../../../platform/ui-kit/fields/FileInput.tsx';
import { text } from './messages.ts';
import { readReferencePhoto } from './referencePhoto.ts';
import './tryOn.css';

interface ReferencePhotoDialogProps {
  onSaved(): void;
  onClose(): void;
}

/** Takes the photo of the user on which products are tried on. */
export function ReferencePhotoDialog({ onSaved, onClose }: ReferencePhotoDialogProps) {
  const say = useTranslate();
  const { userProfile } = useClient();
  const input = useRef<HTMLInputElement>(null);
  const [photo, setPhoto] = useState<string | null>(null);
  const [isUnreadable, setUnreadable] = useState(false);
  const saving = useAction(async (dataUrl: string) => {
    // If another user has signed in meanwhile, they have a photo of their own.
    if ((await userProfile.saveSelfie(dataUrl)) === 'saved') onSaved();
    else onClose();
  });

  async function read(file: File) {
    const taken = await readReferencePhoto(file);
    setUnreadable(taken === null);
    if (taken) setPhoto(taken);
  }
  const pick = () => input.current?.click();
  const problem = (isUnreadable && text.unreadable) || (saving.failure !== null && text.photoNotSaved);

  return (
    <KitDialog open isDismissable={!saving.isPending} onClose={onClose}>
      <KitDialogHeader>
        <KitDialogTitle>{say(text.photoTitle)}</KitDialogTitle>
        <KitDialogDescription size="md" color="secondary">
          {say(text.photoNote)}
        </KitDialogDescription>
      </KitDialogHeader>
      <KitDialogBody>
        <FileInput
          ref={input}
          accept="image/png,image/jpeg,image/webp"
          tabIndex={-1}
          data-reference-photo-input
          onPick={([file]) => file && reportOutcome('shopping-reference-photo-pick', read(file))}
        />
        {photo && (
          <div className="tamb-reference-photo">
            <img src={photo} alt={say(text.yourPhoto)} draggable={false} />
            <span aria-hidden />
          </div>
        )}
        {problem && (
          <KitText as="p" role="alert" color="red">
            {say(problem)}
          </KitText>
        )}
      </KitDialogBody>
      <KitDialogActions>
        {photo ? (
          <>
            <KitDialogAction variant="ghost" disabled={saving.isPending} onClick={pick}>
              {say(text.retake)}
            </KitDialogAction>
            <KitDialogAction
              variant="primary"
              isPending={saving.isPending}
              onClick={() => saving.dispatch(photo)}
            >
              {say(text.continue)}
            </KitDialogAction>
          </>
        ) : (
          <KitDialogAction variant="primary" onClick={pick}>
            {say(text.pickPhoto)}
          </KitDialogAction>
        )}
      </KitDialogActions>
      <KitDialogClose disabled={saving.isPending} />
    </KitDialog>
  );
}
