import type { ComponentType } from 'react';

/** What a `*.gallery.tsx` beside a component exports as its default: the component in each of its states. */
export interface GallerySection {
  /** Sections with the same group stand together. */
  group: 'Controls' | 'Floating' | 'App kit' | 'Avatars' | 'Mascot' | 'Navigation' | 'Partner’s kit';
  title: string;
  Content: ComponentType;
}
