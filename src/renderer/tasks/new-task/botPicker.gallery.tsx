import { useState } from 'react';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import { BotPicker } from './BotPicker.tsx';
import { galleryAgent } from './galleryAgent.ts';

const first = galleryAgent('Wren');
const bots = [first, galleryAgent('Juniper', { avatarShape: 'flower', avatarColor: 'purple' })];

function Content() {
  const [pickedId, onPickBot] = useState(first.id);
  return (
    <Rows>
      {(['inline', 'chip'] as const).map((appearance) => (
        <Row key={appearance} label={appearance === 'chip' ? 'by itself' : 'above a task’s composer'}>
          <BotPicker
            target={{ bots, bot: bots.find(({ id }) => id === pickedId) ?? first, onPickBot }}
            appearance={appearance}
            onDone={() => {}}
          />
        </Row>
      ))}
    </Rows>
  );
}

const section: GallerySection = { group: 'Avatars', title: 'Bot picker', Content };

export default section;
