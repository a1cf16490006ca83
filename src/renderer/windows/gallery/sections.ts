import type { GallerySection } from '../../platform/gallery/gallerySection.ts';

const modules = import.meta.glob<GallerySection>('../../**/*.gallery.tsx', {
  import: 'default',
  eager: true,
});

export interface NamedSection extends GallerySection {
  id: string;
}

/** To show a component, put a `NAME.gallery.tsx` beside it. */
export const sections: readonly NamedSection[] = Object.entries(modules)
  .sort(([one], [other]) => one.localeCompare(other))
  .map(([path, section]) => ({ ...section, id: path.replace(/^.*\/|\.gallery\.tsx$/g, '') }));
