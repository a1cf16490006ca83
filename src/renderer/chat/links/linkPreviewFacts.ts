import { createContext, useContext } from 'react';
import { faviconAddressOf } from '../../../contracts/host/siteImageAddresses.ts';
import type { LinkMetadata } from '../../../contracts/host/linkMetadata.ts';
import type { Client } from '../../client/client.ts';
import { useOptionalStore } from './useOptionalStore.ts';

/** What the host has learned of the pages that links lead to. The page itself never asks a site. */
export type LinkPreviews = Pick<Client, 'linkMetadata' | 'pendingFaviconLoads' | 'clock' | 'reports'>;

/** Without it, every site has the globe, and a link tells only its address. */
export const LinkPreviewsContext = createContext<LinkPreviews | null>(null);

/** What is known already. Starts no read. */
export const useLinkPreviewRecord = (href: string | undefined): LinkMetadata | null => {
  const previews = useContext(LinkPreviewsContext);
  return useOptionalStore(href === undefined ? undefined : previews?.linkMetadata.knownFor(href));
};

/** The site's icon under the app's own scheme. Null while a failed load waits for its next attempt. */
export function useFaviconAddress(href: string): { src: string; onError(): void } | null {
  const loads = useContext(LinkPreviewsContext)?.pendingFaviconLoads;
  const pending = useOptionalStore(loads?.pending);
  const src = faviconAddressOf(href);
  return loads && src && !pending?.has(src) ? { src, onError: () => loads.notePending(src) } : null;
}
