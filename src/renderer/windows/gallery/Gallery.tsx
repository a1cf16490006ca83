import { useEffect, useState, useSyncExternalStore } from 'react';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import type { NamedSection } from './sections.ts';
import './gallery.css';

/** `?section=Button&theme=light` shows one section in one theme, which is how pictures are taken of it. */
const inAddress = (name: string) => new URLSearchParams(window.location.search).get(name);

function watchAddress(onChange: () => void) {
  window.addEventListener('popstate', onChange);
  return () => window.removeEventListener('popstate', onChange);
}

const groups: GallerySection['group'][] = [
  'Controls',
  'Floating',
  'App kit',
  'Avatars',
  'Mascot',
  'Navigation',
  'Partner’s kit',
];

export function Gallery({ sections }: { sections: readonly NamedSection[] }) {
  const [theme, setTheme] = useState(inAddress('theme') === 'light' ? 'light' : 'dark');
  useEffect(() => {
    document.documentElement.dataset.theme = theme;
  }, [theme]);

  const only = useSyncExternalStore(watchAddress, () => inAddress('section'));
  const shown = sections.filter((section) => !only || section.id === only);
  return (
    <div className="tamb-gallery">
      <header className="tamb-gallery__header">
        <h1>Gallery</h1>
        <button type="button" onClick={() => setTheme(theme === 'dark' ? 'light' : 'dark')}>
          {theme === 'dark' ? 'Light theme' : 'Dark theme'}
        </button>
      </header>
      <main>
        {groups.map((group) => {
          const members = shown.filter((section) => section.group === group);
          if (members.length === 0) return null;
          return (
            <section key={group} className="tamb-gallery__group" aria-label={group}>
              <h2>{group}</h2>
              {members.map(({ id, title, Content }) => (
                <article key={id} id={id} className="tamb-gallery__section">
                  <h3>{title}</h3>
                  <Content />
                </article>
              ))}
            </section>
          );
        })}
      </main>
    </div>
  );
}
