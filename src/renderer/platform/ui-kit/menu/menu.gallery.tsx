import { useState } from 'react';
import { isAlone, Spot, Stage } from '../floating/galleryStage.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Button } from '../buttons/Button.tsx';
import { Icon } from '../icon/Icon.tsx';
import { ContextMenu } from './ContextMenu.tsx';
import { SearchMenu } from '../search-menu/SearchMenu.tsx';
import { ControlDefaults } from '../state/controlDefaults.tsx';
import { Menu } from './Menu.tsx';

const section: GallerySection = {
  group: 'Floating',
  title: 'Menus',
  Content: () => (
    <Stage height={520}>
      <Spot x={0} y={0}>
        <BotMenu />
      </Spot>
      <Spot x={560} y={0}>
        <NoteMenu />
        <ContextMenu.Root>
          <ContextMenu.Trigger>
            <Button variant="outline">Right-click me</Button>
          </ContextMenu.Trigger>
          <ContextMenu.Content aria-label="Message">
            <ContextMenu.Item leading={<Icon name="reply" />}>Reply</ContextMenu.Item>
            <ContextMenu.Item leading={<Icon name="copy" />} trailing="Ctrl+C">
              Copy
            </ContextMenu.Item>
          </ContextMenu.Content>
        </ContextMenu.Root>
      </Spot>
      <Spot x={560} y={48}>
        {(['sm', 'md', 'lg'] as const).map((menuSize) => (
          <ControlDefaults key={menuSize} menuSize={menuSize}>
            <Menu.Root>
              <Menu.DetachedTrigger>
                <Button>Rows: {menuSize}</Button>
              </Menu.DetachedTrigger>
              <Menu.Content aria-label="Message">
                <Menu.Item leading={<Icon name="reply" />}>Reply</Menu.Item>
                <Menu.Item leading={<Icon name="copy" />}>Copy</Menu.Item>
              </Menu.Content>
            </Menu.Root>
          </ControlDefaults>
        ))}
      </Spot>
    </Stage>
  ),
};
export default section;

const BotMenu = () => (
  <Menu.Root defaultOpen={isAlone}>
    <Menu.DetachedTrigger>
      <Button>Actions</Button>
    </Menu.DetachedTrigger>
    <Menu.Content aria-label="Actions">
      <Menu.Item leading={<Icon name="pin" />}>Pin</Menu.Item>
      <Menu.Item leading={<Icon name="pencil" />} trailing="F2">
        Rename
      </Menu.Item>
      <Menu.Item leading={<Icon name="eye" />} description="Stays under Hidden Bots">
        Hide
      </Menu.Item>
      <Menu.Item leading={<Icon name="share" />} disabled>
        Share
      </Menu.Item>
      <Menu.Item leading={<Icon name="info" />} tooltip="Made in March, and talkative since">
        About
      </Menu.Item>
      <ColourMenu />
      <FolderMenu />
      <Menu.Section title="Notifications">
        <Menu.CheckboxItem defaultChecked>Mentions</Menu.CheckboxItem>
        <Menu.CheckboxItem indicator="switch">Everything</Menu.CheckboxItem>
      </Menu.Section>
      <Menu.Divider />
      <Menu.Item leading={<Icon name="trash" />} tone="danger">
        Delete
      </Menu.Item>
    </Menu.Content>
  </Menu.Root>
);

function ColourMenu() {
  const [colour, setColour] = useState('Purple');
  return (
    <Menu.SubMenu defaultOpen={isAlone} filterable>
      <Menu.SubMenuTrigger leading={<Icon name="palette" />} trailing={colour}>
        Colour
      </Menu.SubMenuTrigger>
      <Menu.SubMenuContent aria-label="Colour" header={<Menu.FilterInput />}>
        <Menu.RadioGroup value={colour} onValueChange={setColour}>
          {['Blue', 'Green', 'Orange', 'Purple', 'Red'].map((name) => (
            <Menu.RadioItem key={name} value={name}>
              {name}
            </Menu.RadioItem>
          ))}
        </Menu.RadioGroup>
      </Menu.SubMenuContent>
    </Menu.SubMenu>
  );
}

const folders = ['Coast', 'Garden', 'Recipes', 'Taxes'];

const FolderMenu = () => (
  <SearchMenu.SubMenu contentType="search">
    <SearchMenu.SubMenuTrigger value="folder" leading={<Icon name="folder" />}>
      Move to
    </SearchMenu.SubMenuTrigger>
    <SearchMenu.SubMenuSearchContent aria-label="Move to">
      <SearchMenu.Root catalog={{ type: 'flat', items: folders }}>
        <SearchMenu.Input />
        <SearchMenu.List aria-label="Folders">
          {(folder: string) => (
            <SearchMenu.Item key={folder} value={folder}>
              {folder}
            </SearchMenu.Item>
          )}
        </SearchMenu.List>
      </SearchMenu.Root>
    </SearchMenu.SubMenuSearchContent>
  </SearchMenu.SubMenu>
);

function NoteMenu() {
  const [notes, setNotes] = useState(['Call the plumber', 'Water the basil']);
  return (
    <Menu.Root>
      <Menu.DetachedTrigger>
        <Button trailingIcon="chevron-down">Notes</Button>
      </Menu.DetachedTrigger>
      <Menu.Content
        aria-label="Notes"
        header={
          <Menu.Input placeholder="New note" onSubmit={(note) => setNotes((before) => [...before, note])} />
        }
      >
        {notes.map((note) => (
          <Menu.Item key={note}>{note}</Menu.Item>
        ))}
        <Menu.SubMenu>
          <Menu.SubMenuTrigger>More</Menu.SubMenuTrigger>
          <Menu.SubMenuContent aria-label="More">
            <Menu.Item>Export</Menu.Item>
            <Menu.Item priority="tertiary">Clear</Menu.Item>
          </Menu.SubMenuContent>
        </Menu.SubMenu>
      </Menu.Content>
    </Menu.Root>
  );
}
