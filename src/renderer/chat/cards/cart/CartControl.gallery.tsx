import { Row, Rows } from '../../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../../platform/gallery/gallerySection.ts';
import { CartButtonFace } from './CartControl.tsx';

const states = [
  { quantity: 0, disabled: false },
  { quantity: 2, disabled: false },
  { quantity: 0, disabled: true },
];

const section: GallerySection = {
  group: 'App kit',
  title: 'Add to cart',
  Content: () => (
    <Rows>
      {(['icon', 'label'] as const).map((look) => (
        <Row key={look} label={look}>
          {states.map((state, index) => (
            <CartButtonFace key={index} {...state} look={look} onAdd={() => {}} />
          ))}
        </Row>
      ))}
    </Rows>
  ),
};

export default section;
