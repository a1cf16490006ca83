import { readWords } from './packets.ts';
import type { SystemWindow } from './systemWindow.ts';

const ICON = '_NET_WM_ICON';

/**
 * The browser gives a window its page's icon at 16 pixels, too few for a dock, and does so anew for each document.
 * `pixels` are words: width, height, and then a colour for each pixel.
 */
export function keepWindowIcon({ id, properties }: SystemWindow, pixels: Buffer): Promise<void> {
  const icon = readWords(pixels);
  const putOn = async () => {
    const [width] = await properties.read(id, ICON);
    if (width !== icon[0]) await properties.write(id, ICON, 'CARDINAL', icon);
  };
  properties.onChanged(id, ICON, () => void putOn().catch(() => {}));
  return putOn();
}
