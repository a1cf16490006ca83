import { useEffect } from 'react';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { isAlone, Stage } from '../../ui-kit/floating/galleryStage.tsx';
import { Row } from '../../gallery/galleryRows.tsx';
import { TextInput } from '../../ui-kit/fields/TextInput.tsx';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import { KitText } from '../text/KitText.tsx';
import { KitDialogAction, KitDialogActions, KitDialogActionsSpacer } from './actions.tsx';
import { confirmDialog } from './ask.ts';
import {
  KitDialog,
  KitDialogBody,
  KitDialogClose,
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from './KitDialog.tsx';
import { KitQuestions } from './KitQuestions.tsx';

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

const askToDelete = () =>
  confirmDialog({
    title: 'Delete Otis?',
    description: 'His chats and routines go with him.',
    warning: 'Two pages that he made stay public.',
    choices: {
      label: 'His files',
      options: [
        { value: 'keep', label: 'Keep his files', description: 'They move to your library' },
        { value: 'delete', label: 'Delete them too' },
      ],
    },
    confirmLabel: 'Delete',
    pendingLabel: 'Deleting',
    destructive: true,
    initialFocus: 'cancel',
    perform: async () => {
      await wait(800);
      return 'Otis is still busy. Try again in a minute.';
    },
  });

function Questions() {
  useEffect(() => {
    if (new URLSearchParams(location.search).get('open') !== 'form' && isAlone) void askToDelete();
  }, []);
  return (
    <>
      <Button onClick={() => void askToDelete()}>Delete</Button>
      <KitQuestions />
    </>
  );
}

const section: GallerySection = {
  group: 'App kit',
  title: 'Dialogs',
  Content: () => (
    <Stage height={520}>
      <Row label="opened by">
        <Questions />
        <KitDialog trigger={<Button>Rename</Button>} variant="form" isAnimated>
          <KitDialogHeader>
            <KitDialogTitle>Rename the chat</KitDialogTitle>
            <KitDialogDescription size="md">Everyone in it sees the new name.</KitDialogDescription>
            <KitDialogClose />
          </KitDialogHeader>
          <KitDialogBody>
            <TextInput defaultValue="Coast weekend" aria-label="Name" />
            <KitText level="label" color="tertiary">
              You can change it again later.
            </KitText>
          </KitDialogBody>
          <KitDialogActions>
            <KitDialogAction variant="ghost">Suggest</KitDialogAction>
            <KitDialogActionsSpacer />
            <KitDialogAction>Cancel</KitDialogAction>
            <KitDialogAction variant="primary">Rename</KitDialogAction>
          </KitDialogActions>
        </KitDialog>
      </Row>
    </Stage>
  ),
};
export default section;
