import { isSvgDataUrl } from '../../../foundation/images/imageType.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { type Checked, rpcArray, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

const MOST_LOGOS = 3;

const connectLogo = rpcObject({
  key: nonEmptyText,
  name: text,
  iconId: rpcOptional(nonEmptyText),
  iconUrl: rpcOptional(nonEmptyText),
  /** The picture of `iconUrl`, as a data address. */
  logo: rpcOptional(text),
});
export type ConnectLogo = Checked<typeof connectLogo>;

const isDrawable = ({ iconId, iconUrl, logo }: ConnectLogo) =>
  logo === undefined
    ? Boolean(iconId ?? iconUrl)
    : iconUrl !== undefined && logo.startsWith('data:image/') && !isSvgDataUrl(logo);

function parseLogos(list: unknown): ConnectLogo[] | null {
  const checked = rpcArray(connectLogo).check(list, []);
  return checked.ok && checked.value.every(isDrawable) ? checked.value.slice(0, MOST_LOGOS) : null;
}

/** The logos of connected integrations, to show before the live ones have come. */
export function createConnectLogosStore(registry: SliceRegistry) {
  const snapshots = createCell<readonly ConnectLogo[] | null>(null, { name: 'connect-logos' });
  const slice = createPersistedSlice({
    registry,
    slice: 'connect-logos',
    ofAnotherVersion: 'clear',
    parse(value) {
      const logos = parseLogos(isUnknownRecord(value) ? value.logos : null);
      return logos && { logos };
    },
  });
  let isSignedIn = false;
  /** Key of the last live list. */
  let logosKey: string | null = null;

  const withHeldPicture = (logo: ConnectLogo): ConnectLogo => {
    const held = snapshots.get()?.find(({ key, iconUrl }) => key === logo.key && iconUrl === logo.iconUrl);
    return logo.logo === undefined && held?.logo !== undefined ? { ...logo, logo: held.logo } : logo;
  };
  return {
    snapshots,
    remember(candidates: readonly unknown[]) {
      const logos = (parseLogos(candidates) ?? []).map(withHeldPicture);
      if (!isSignedIn || JSON.stringify(logos) === logosKey) return;
      logosKey = JSON.stringify(logos);
      snapshots.set(logos.length > 0 ? logos : null);
      if (logos.length > 0) slice.write({ logos });
      else slice.clear();
    },
    async restore(slot: string | null) {
      isSignedIn = slot !== null;
      const stored = await slice.restore(slot);
      if (stored?.logos.length && logosKey === null) snapshots.set(stored.logos);
    },
    reset() {
      slice.reset();
      isSignedIn = false;
      logosKey = null;
      snapshots.set(null);
    },
    dispose: slice.dispose,
  };
}
