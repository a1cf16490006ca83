import sharp from 'sharp';
import type { Plugin } from 'vite';
import { allAvatarShapes } from '../../src/foundation/model/bots/avatarShapes.ts';
import { mascotStillFrame, renderStillMascotSvg } from '../../src/renderer/platform/mascot/stillMascot.ts';
import { avatarInks } from '../../src/foundation/model/bots/avatarColors.ts';

/** In points, as the tray wants them. */
const SIZE = 22;
const SCALES = [1, 2];
const EYES = '#1d1d21';

/** Draws the Bots for the desktop's panel, where no page can draw them. The host gives each its colour and its looks. */
export const trayPictures = (): Plugin => ({
  name: 'tray-pictures',
  async generateBundle() {
    const drawings = [
      ['brand', renderStillMascotSvg({ body: 'hex', ink: avatarInks.purple.dark, size: SIZE })],
      [
        'working',
        svgOf(
          '<circle cx="11" cy="11" r="7" stroke-dasharray="33 11" transform="rotate(-90 11 11)" fill="none" stroke="#8e8e96" stroke-width="1.8" stroke-linecap="round"/>',
        ),
      ],
      ...allAvatarShapes.flatMap((shape) => {
        const { body, eyes, painted } = mascotStillFrame(shape, SIZE);
        const worn = painted.map(({ d, fill }) => `<path d="${d}" fill="${fill}"/>`);
        return [
          [`bot-${shape}`, svgOf(`<path d="${body}"/>`)],
          [
            `bot-${shape}-face`,
            svgOf([...worn, ...eyes.map((d) => `<path d="${d}" fill="${EYES}"/>`)].join('')),
          ],
        ];
      }),
    ] as const;
    await Promise.all(
      drawings.flatMap(([name, svg]) =>
        SCALES.map(async (scale) => {
          const pixels = await sharp(Buffer.from(svg!), { density: 72 * scale })
            .resize(SIZE * scale, SIZE * scale)
            .ensureAlpha()
            .raw()
            .toBuffer();
          this.emitFile({
            type: 'asset',
            fileName: `tray/${name}${scale === 1 ? '' : `@${scale}x`}.bmp`,
            source: bitmapOf(pixels, SIZE * scale),
          });
        }),
      ),
    );
  },
});

/** The one kind of picture that the host reads without its image library, which a start has no time to load. */
function bitmapOf(pixels: Buffer, side: number): Buffer {
  const header = Buffer.alloc(70);
  header.write('BM');
  for (const [at, value] of [
    [2, header.length + pixels.length],
    [10, header.length],
    [14, header.length - 14],
    [18, side],
    // Its rows run from the top down.
    [22, -side],
    [34, pixels.length],
  ] as const)
    header.writeInt32LE(value, at);
  header.writeUInt16LE(1, 26);
  header.writeUInt16LE(32, 28);
  // The places of red, green, blue and opacity within a pixel.
  header.writeUInt32LE(3, 30);
  for (const [index, mask] of [0xff, 0xff00, 0xff0000, 0xff000000].entries())
    header.writeUInt32LE(mask, 54 + index * 4);
  return Buffer.concat([header, pixels]);
}

const svgOf = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${SIZE}" height="${SIZE}" viewBox="0 0 ${SIZE} ${SIZE}">${content}</svg>`;
