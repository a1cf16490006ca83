import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { InputGroup } from './InputGroup.tsx';
import { TextInput } from './TextInput.tsx';

const section: GallerySection = {
  group: 'Controls',
  title: 'Fields',
  Content: () => (
    <Rows>
      <Row label="states">
        <TextInput startIcon="search" placeholder="Search time zones" aria-label="Time zone" />
        <TextInput startIcon="search" defaultValue="Lisbon" aria-label="Time zone" />
        <TextInput defaultValue="not an address" aria-invalid aria-label="Address" />
        <TextInput defaultValue="Disabled" disabled endIcon="lock" aria-label="Locked" />
      </Row>
      {(['sm', 'md', 'lg'] as const).map((size) => (
        <Row key={size} label={size}>
          <TextInput size={size} startIcon="globe" placeholder="https://" aria-label="Web address" />
          {(['rounded', 'pill'] as const).map((shape) => (
            <InputGroup.Root key={shape} size={size} shape={shape}>
              <InputGroup.Icon icon="search" />
              <InputGroup.Input defaultValue="Tenby" aria-label="Place" />
              <InputGroup.IconButton icon="x" aria-label="Clear" />
            </InputGroup.Root>
          ))}
          <TextInput size={size} variant="unfilled" placeholder="Unfilled" aria-label="Name" />
        </Row>
      ))}
      <Row label="text area, mono">
        <InputGroup.Root layout="textarea">
          <textarea
            className="ui-input-group__input"
            rows={3}
            aria-label="Note"
            defaultValue={'Hello Rhys,\ncould you come on Friday?'}
          />
          <InputGroup.IconButton icon="arrow-up" variant="primary" aria-label="Send" rounded />
        </InputGroup.Root>
        <InputGroup.Root mono>
          <InputGroup.Input defaultValue="~/Pictures/Coast" aria-label="Folder" />
        </InputGroup.Root>
      </Row>
    </Rows>
  ),
};
export default section;
