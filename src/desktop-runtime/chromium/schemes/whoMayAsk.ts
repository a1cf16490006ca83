import type { FrameHolder } from '../pages/frames.ts';
import type { Address } from './addresses.ts';

export interface Asking {
  /** Null for a frame that the app's pages know nothing of. */
  holder: FrameHolder | null;
  url: string;
  isDocument: boolean;
}

/**
 * Guests and published sites run in the same browser, so an address alone says nothing about who reads the answer. Only
 * the app's own page gets any, except that a frame directly in it gets one document, and the same one again.
 */
export function mayAsk({ holder, url, isDocument }: Asking, { kind }: Address): boolean {
  switch (holder?.kind) {
    case 'app':
      // No other content ever takes the place of the app's own document, which has the bridge.
      return kind === 'app' || (kind === 'scheme' && !isDocument);
    case 'empty':
      return kind === 'content' && isDocument;
    case 'content':
      return kind === 'content' && isDocument && url === holder.url;
    default:
      return false;
  }
}
