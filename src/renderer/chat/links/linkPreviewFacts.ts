import { createContext, useContext } from 'react';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { useOptionalStore } from './useOptionalStore.ts';

export interface LinkPreviewRecord {
  title: string | null;
  faviconDataUrl: string | null;
}

/** What the host has learned of the pages that links lead to. The page itself never asks a site. */
export interface LinkPreviews {
  recordOf(href: string): CellView<LinkPreviewRecord | null>;
  /** The site's icon under the app's own scheme. */
  faviconAddressOf(href: string): string | null;
}

// LATER(link-previews): provide this from the link metadata store. Without it, every site has the globe.
export const LinkPreviewsContext = createContext<LinkPreviews | null>(null);

export const useLinkPreviewRecord = (href: string | undefined): LinkPreviewRecord | null => {
  const previews = useContext(LinkPreviewsContext);
  return useOptionalStore(href === undefined ? undefined : previews?.recordOf(href));
};
