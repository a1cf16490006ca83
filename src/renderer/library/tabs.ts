import type { LibraryItem } from './items.ts';

const LIBRARY_TABS = ['pinned', 'all', 'pages', 'media', 'links', 'files', 'apps'] as const;
export type LibraryTab = (typeof LIBRARY_TABS)[number];

/** Some tabs are shown only when they have items, or may get some. */
export const shownTabsOf = (has: { pins: boolean; pages: boolean; apps: boolean }): LibraryTab[] =>
  LIBRARY_TABS.filter((tab) => {
    if (tab === 'pinned') return has.pins;
    if (tab === 'apps') return has.apps;
    return tab !== 'pages' || has.pages;
  });

const isPicture = (item: LibraryItem) => item.kind === 'media' && ['image', 'video'].includes(item.item.kind);

const belongsTo: Readonly<Record<Exclude<LibraryTab, 'pinned'>, (item: LibraryItem) => boolean>> = {
  all: () => true,
  pages: ({ kind }) => kind === 'page',
  media: (item) => isPicture(item) || item.kind === 'visual',
  links: (item) => item.kind === 'external-doc' || (item.kind === 'media' && item.item.kind === 'link'),
  files: (item) => item.kind === 'media' && item.item.kind === 'file',
  apps: ({ kind }) => kind === 'app',
};

export const itemsOfTab = (
  tab: Exclude<LibraryTab, 'pinned'>,
  items: readonly LibraryItem[],
): LibraryItem[] => items.filter(belongsTo[tab]);
