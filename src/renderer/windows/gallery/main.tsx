import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { Gallery } from './Gallery.tsx';

const modules = import.meta.glob<GallerySection>('../../**/*.gallery.tsx', {
  import: 'default',
  eager: true,
});
const sections = Object.keys(modules)
  .sort()
  .map((path) => ({ ...modules[path]!, id: path.replace(/^.*\/|\.gallery\.tsx$/g, '') }));

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Gallery sections={sections} />
  </StrictMode>,
);
