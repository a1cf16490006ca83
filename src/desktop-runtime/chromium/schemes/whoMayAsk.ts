import type { FrameHolder } from '../pages/frames.ts';
import type { Address } from './addresses.ts';

export interface Asking {
  /** Null for a frame that the app's pages know nothing of. */
  holder: FrameHolder | null;
  isTopFrame: boolean;
  isDocument: boolean;
}

/**
 * Guests and published sites run in the same browser, so an address alone says nothing about who reads the answer.
 * Only the app's own page gets any, and beside it a content frame directly in it, from its own scheme.
 */
export function mayAsk({ holder, isTopFrame, isDocument }: Asking, address: Address): boolean {
  if (!holder || address.kind === 'elsewhere') return false;
  switch (holder.kind) {
    case 'app':
      // No scheme's content ever takes the place of the app's own document, which has the bridge.
      return !(isDocument && isTopFrame) || address.kind === 'app';
    case 'empty':
      return isDocument && address.kind === 'scheme';
    case 'scheme':
      return address.kind === 'scheme' && address.name === holder.name;
    default:
      return false;
  }
}
