import type { Sharp } from 'sharp';
import { lazy } from '../../foundation/lazy.ts';
import type { Picture, Pictures } from '../contract/pictures.ts';
import { decodeBmp, isBmp } from './bmp.ts';
import { pixelsOf, type Raster, rasterOf } from './raster.ts';

/** One drawing of the picture for each scale that it came with. */
interface Drawing {
  scale: number;
  draw(): Promise<Raster>;
}

/** PNG, JPEG, GIF, WebP and AVIF. The library's other readers, SVG among them, never see a stranger's bytes. */
const KNOWN_START = /^(\x89PNG|\xff\xd8\xff|GIF8|RIFF.{4}WEBP|.{4}ftyp)/s;
/** A small file can claim a huge picture, and each pixel takes four bytes. */
const MOST_PIXELS = 64_000_000;

// Most runs never look at a picture, and the library is large and slow to load.
const loadSharp = lazy(async () => {
  const { default: sharp } = await import('sharp');
  sharp.cache(false);
  return sharp;
});
const openRaster = async ({ width, height, data }: Raster): Promise<Sharp> =>
  (await loadSharp())(data, { raw: { width, height, channels: 4 } });
const readRaster = async (image: Sharp): Promise<Raster> => {
  const { data, info } = await image.ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  return { width: info.width, height: info.height, data };
};

export function createPictures(): Pictures {
  return {
    async decode(bytes) {
      if (!isBmp(bytes) && !KNOWN_START.test(String.fromCharCode(...bytes.subarray(0, 12)))) return null;
      const sharp = isBmp(bytes) ? null : await loadSharp();
      try {
        const raster = sharp
          ? // As browsers do, it takes what a cut or slightly damaged file still has.
            await readRaster(sharp(bytes, { failOn: 'none', limitInputPixels: MOST_PIXELS }).autoOrient())
          : await decodeBmp(bytes, MOST_PIXELS);
        return createPicture(raster, [{ scale: 1, draw: async () => raster }]);
      } catch {
        return null;
      }
    },
    fromPixels(pixels) {
      const [first] = pixels;
      if (!first) throw new RangeError('a picture needs pixels');
      const size = { width: first.width / first.scale, height: first.height / first.scale };
      return createPicture(
        size,
        pixels.map((given) => ({ scale: given.scale, draw: async () => rasterOf(given) })),
      );
    },
  };
}

function createPicture({ width, height }: { width: number; height: number }, drawings: Drawing[]): Picture {
  const nearest = (scale: number) =>
    drawings.reduce((best, next) =>
      Math.abs(next.scale - scale) < Math.abs(best.scale - scale) ? next : best,
    );
  const then = (size: { width: number; height: number }, step: (image: Sharp, scale: number) => Sharp) =>
    createPicture(
      size,
      drawings.map(({ scale, draw }) => ({
        scale,
        draw: async () => readRaster(step(await openRaster(await draw()), scale)),
      })),
    );
  return {
    width,
    height,
    isTemplate: false,
    async pixels(scale = 1) {
      const drawing = nearest(scale);
      return pixelsOf(await drawing.draw(), drawing.scale);
    },
    crop: (area) =>
      then(area, (image, scale) =>
        image.extract({
          left: Math.round(area.x * scale),
          top: Math.round(area.y * scale),
          width: Math.round(area.width * scale),
          height: Math.round(area.height * scale),
        }),
      ),
    resize: (toWidth, toHeight, quality) =>
      then({ width: toWidth, height: toHeight }, (image, scale) =>
        image.resize(Math.round(toWidth * scale), Math.round(toHeight * scale), {
          fit: 'fill',
          kernel: quality === 'best' ? 'lanczos3' : 'linear',
        }),
      ),
    async encode(as, quality = 90) {
      const image = await openRaster(await nearest(1).draw());
      return Uint8Array.from(await (as === 'png' ? image.png() : image.jpeg({ quality })).toBuffer());
    },
  };
}
