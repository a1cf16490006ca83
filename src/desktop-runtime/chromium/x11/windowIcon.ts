import type { SystemWindow } from './systemWindow.ts';

const ICON = '_NET_WM_ICON';

/**
 * The browser gives a window its page's icon at 16 pixels, too few for a dock, and does so anew for each document.
 * `pixels` are words: width, height, and then a colour for each pixel.
 */
export function keepWindowIcon({ id, properties }: SystemWindow, pixels: Buffer): Promise<void> {
  const putOn = async () => {
    const worn = await properties.read(id, ICON);
    // The size isn't enough: the browser's own icon, which a window has before its page's, is as large.
    const isOurs =
      worn.length * 4 === pixels.length && worn.every((word, at) => word === pixels.readUInt32LE(at * 4));
    if (!isOurs) await properties.writeWords(id, ICON, 'CARDINAL', pixels);
  };
  properties.onChanged(id, ICON, () => void putOn().catch(() => {}));
  return putOn();
}
