import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import { KitSurface } from '../../platform/app-kit/surface/KitSurface.tsx';
import { OptionButton } from './OptionRow.tsx';
import './widget.css';

const nothing = () => {};
const options = [
  { label: 'The 9:40, direct' },
  { label: 'The 10:12', description: 'One change', isSelected: true },
  { label: 'The night train', disabled: true },
  { label: 'The 11:05', isSelected: true, isRunning: true },
];

const Options = () =>
  options.map((option, index) => (
    <OptionButton
      key={index}
      index={index}
      isRunning={false}
      shown={{ about: option.label }}
      onChoose={nothing}
      {...option}
    />
  ));

const section: GallerySection = {
  group: 'App kit',
  title: 'Options of a question',
  Content: () => (
    <Rows>
      <Row label="on a card">
        <KitSurface surface="elevated" inset="compact" style={{ width: 360 }}>
          <Options />
        </KitSurface>
      </Row>
      <Row label="elsewhere">
        <div style={{ width: 360, display: 'grid' }}>
          <Options />
        </div>
      </Row>
    </Rows>
  ),
};
export default section;
