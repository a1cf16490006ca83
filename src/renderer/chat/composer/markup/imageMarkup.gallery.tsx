import { useState } from 'react';
import picture from './galleryPicture.webp';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { Row, Rows } from '../../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../../platform/gallery/gallerySection.ts';
import { ImageMarkupEditor } from './ImageMarkupEditor.tsx';
import { ImageMarkupToolbar } from './ImageMarkupToolbar.tsx';
import { MarkedImageChip } from './MarkedImageChip.tsx';
import { createImageMarkupStore, marksOn } from './markupStore.ts';
import { renderImageMarkup } from './renderImageMarkup.ts';

const target = { scope: 'gallery', source: picture };

function ImageMarkup() {
  const [store] = useState(() => {
    const made = createImageMarkupStore();
    made.enter(target);
    return made;
  });
  const [image, setImage] = useState<HTMLElement | null>(null);
  const [rendered, setRendered] = useState<string | null>(null);
  const render = async () => {
    const original = await (await fetch(picture)).blob();
    setRendered(URL.createObjectURL(await renderImageMarkup(original, marksOn(store.read(), picture))));
  };
  return (
    <Rows>
      <Row label="Controls">
        <ImageMarkupToolbar store={store} {...target} />
        <MarkedImageChip store={store} />
        <Button onClick={() => void render()}>Draw into the picture</Button>
      </Row>
      <Row label="Picture">
        <div style={{ position: 'relative' }}>
          <img ref={setImage} src={picture} alt="To be marked" width={320} />
          <ImageMarkupEditor store={store} image={image} {...target} />
        </div>
        {rendered && <img src={rendered} alt="As it is sent" width={320} />}
      </Row>
    </Rows>
  );
}

const section: GallerySection = { group: 'App kit', title: 'Image markup', Content: ImageMarkup };
export default section;
