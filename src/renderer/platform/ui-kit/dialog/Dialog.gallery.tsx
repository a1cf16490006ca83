import { useState } from 'react';
import { isAlone, Spot, Stage } from '../floating/galleryStage.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Button } from '../buttons/Button.tsx';
import { Dialog } from './Dialog.tsx';
import { Popover } from '../floating/Popover.tsx';
import { Icon } from '../icon/Icon.tsx';
import { Select } from '../select/Select.tsx';

const section: GallerySection = {
  group: 'Floating',
  title: 'Dialogs',
  Content: () => (
    <Stage height={480}>
      <Spot x={0} y={0}>
        <MoveDialog />
        <Popover.Root>
          <Popover.Trigger render={<Button trailingIcon="chevron-down" />}>Options</Popover.Trigger>
          <Popover.Content placement="bottom-start">
            <Popover.Title>Options</Popover.Title>
            <DeleteDialog />
          </Popover.Content>
        </Popover.Root>
      </Spot>
    </Stage>
  ),
};
export default section;

const folders = ['Coast', 'Garden', 'Recipes'];

function MoveDialog() {
  const [folder, setFolder] = useState('Garden');
  return (
    <Dialog.Root defaultOpen={isAlone} trigger={<Button>Move</Button>}>
      <Dialog.Header>
        <Dialog.Title>Move the photo</Dialog.Title>
        <Dialog.Description>It keeps its name and its date.</Dialog.Description>
        <Dialog.Close />
      </Dialog.Header>
      <Dialog.Content>
        <Dialog.List selectable aria-label="Folder">
          {folders.map((name, index) => (
            <Dialog.ListRow
              key={name}
              icon={<Icon name="folder" />}
              label={name}
              trailing={`${index + 2} photos`}
              selected={name === folder}
              onClick={() => setFolder(name)}
            />
          ))}
        </Dialog.List>
        <Select.Root
          ariaLabel="Copies"
          options={['Keep no copy', 'Keep a copy'].map((label) => ({ value: label, label }))}
          defaultValue="Keep no copy"
        />
      </Dialog.Content>
      <Dialog.Actions>
        <DeleteDialog />
        <Button variant="primary" tone="accent">
          Move
        </Button>
      </Dialog.Actions>
    </Dialog.Root>
  );
}

const DeleteDialog = () => (
  <Dialog.Root size="sm" role="alertdialog" trigger={<Button tone="danger">Delete</Button>}>
    <Dialog.Header>
      <Dialog.Title>Delete the photo?</Dialog.Title>
      <Dialog.Description>You can take it back for thirty days.</Dialog.Description>
    </Dialog.Header>
    <Dialog.Actions>
      <Button>Keep</Button>
      <Button variant="primary" tone="danger">
        Delete
      </Button>
    </Dialog.Actions>
  </Dialog.Root>
);
