import type { Facts } from '../../desktop-runtime/contract/facts.ts';
import type { System } from '../../desktop-runtime/contract/system.ts';
import { accessRequestReferenceOf } from '../../foundation/model/connectors/onePasswordLinks.ts';
import { safeMailAddress } from './safeMailAddress.ts';

class OutsideAddressRefusedError extends Error {
  override name = 'OutsideAddressRefusedError';
}

const protocols = ['http:', 'https:', 'mailto:', 'tel:'];

/**
 * The only way out for an address that a page, a Bot or a server has given: the desktop would start whatever
 * program feels responsible for any other kind.
 */
export function createOpenOutside(
  { platform }: Pick<Facts, 'platform'>,
  openUrl: System['openUrl'],
): (url: string) => Promise<void> {
  const allowed = platform === 'darwin' ? [...protocols, 'maps:'] : protocols;
  return async (url) => {
    // The one thing that a Bot may ask of another program: to show the user what it would like to have.
    if (accessRequestReferenceOf(url) !== null) return openUrl(url);
    const parsed = URL.parse(url);
    if (!parsed || !allowed.includes(parsed.protocol))
      throw new OutsideAddressRefusedError('the app opens web, mail and phone addresses only');
    await openUrl(parsed.protocol === 'mailto:' ? safeMailAddress(parsed) : parsed.href);
  };
}
