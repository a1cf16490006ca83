import { VNC_ASSET_FAIL_CHANNEL, type VncAsset } from '../../contracts/bridges/guestChannels.ts';
import type { GuestContext } from './guestContext.ts';

const ASSETS: Readonly<Record<string, VncAsset>> = { SCRIPT: 'script', LINK: 'style', IMG: 'image' };

/** Tells of each kind of file that fails to load, once: without them the desktop stays blank or can't be used. */
export function reportFailedAssets({ send }: GuestContext): void {
  const told = new Set<VncAsset>();
  const onError = ({ target }: Event) => {
    // When a script throws, the target is the window.
    if (!(target instanceof Element)) return;
    const asset = ASSETS[target.tagName.toUpperCase()] ?? 'other';
    if (told.has(asset)) return;
    told.add(asset);
    send('vnc asset report failed', VNC_ASSET_FAIL_CHANNEL, asset);
  };
  addEventListener('error', onError, true);
  addEventListener('pagehide', () => removeEventListener('error', onError, true), { once: true });
}
