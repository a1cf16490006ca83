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
          const source = await sharp(Buffer.from(svg!), { density: 72 * scale })
            .resize(SIZE * scale, SIZE * scale)
            .png()
            .toBuffer();
          this.emitFile({
            type: 'asset',
            fileName: `tray/${name}${scale === 1 ? '' : `@${scale}x`}.png`,
            source,
          });
        }),
      ),
    );
  },
});

const svgOf = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${SIZE}" height="${SIZE}" viewBox="0 0 ${SIZE} ${SIZE}">${content}</svg>`;
