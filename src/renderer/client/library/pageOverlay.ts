import type { LibraryPage } from '../../../contracts/host/library.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import type { EntrypointLink } from '../../platform/navigation/entrypointLink.ts';

export interface OpenPage {
  /** Names the screen that opened it. */
  owner: string;
  page: LibraryPage;
  /** Gets the focus when the page closes. */
  returnFocusTo: HTMLElement | null;
  /** The view that it covers, such as the settings. */
  above?: EntrypointLink | undefined;
}

export interface PageOverlayOwner {
  show(page: LibraryPage, returnFocusTo: HTMLElement | null): void;
  /** Closes the page only if this owner has opened it. */
  close(): void;
  /** The release also closes the owner's page. */
  retain(): () => void;
}

/** The one page that lies over the window. Opening another replaces it. */
export function createPageOverlay() {
  const open = createCell<OpenPage | null>(null, { name: 'page-overlay' });
  const owners = new Map<string, PageOverlayOwner>();
  const closeWhere = (isMeant: (entry: OpenPage) => boolean) => {
    const entry = open.get();
    if (entry && isMeant(entry)) open.set(null);
  };
  function createOwner(key: string): PageOverlayOwner {
    const close = () => closeWhere(({ owner }) => owner === key);
    return {
      show: (page, returnFocusTo) => open.set({ owner: key, page, returnFocusTo }),
      close,
      retain: () => close,
    };
  }
  const close = () => open.set(null);
  return {
    snapshots: open as CellView<OpenPage | null>,
    show: (entry: OpenPage) => open.set(entry),
    close,
    closeWhere,
    owner(key: string): PageOverlayOwner {
      const owner = owners.get(key) ?? createOwner(key);
      owners.set(key, owner);
      return owner;
    },
    reset: close,
  };
}
