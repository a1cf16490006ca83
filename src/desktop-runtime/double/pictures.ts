import type { Sharp } from 'sharp';
import type { Picture, Pictures, Pixels } from '../contract/pictures.ts';

/** Straight RGBA, as the image library wants it. */
interface Raster {
  width: number;
  height: number;
  data: Uint8Array;
}

/** One drawing of the picture for each scale that it came with. */
interface Drawing {
  scale: number;
  draw(): Promise<Raster>;
}

// Most tests never look at a picture, and the library is slow to load.
const loadSharp = async () => (await import('sharp')).default;
const openRaster = async ({ width, height, data }: Raster): Promise<Sharp> =>
  (await loadSharp())(data, { raw: { width, height, channels: 4 } });
const readRaster = async (image: Sharp): Promise<Raster> => {
  const { data, info } = await image.ensureAlpha().raw().toBuffer({ resolveWithObject: true });
  return { width: info.width, height: info.height, data };
};

export function createPictures(): Pictures {
  return {
    async decode(bytes) {
      try {
        const raster = await readRaster((await loadSharp())(bytes).autoOrient());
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
        pixels.map((given) => ({ scale: given.scale, draw: async () => fromPixels(given) })),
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
      return toPixels(await drawing.draw(), drawing.scale);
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

function fromPixels({ width, height, bytes }: Pixels): Raster {
  const data = new Uint8Array(bytes.length);
  for (let at = 0; at < bytes.length; at += 4) {
    const alpha = bytes[at + 3]!;
    const straight = (value: number) => (alpha === 0 ? 0 : Math.round((value * 255) / alpha));
    data.set([straight(bytes[at + 2]!), straight(bytes[at + 1]!), straight(bytes[at]!), alpha], at);
  }
  return { width, height, data };
}

function toPixels({ width, height, data }: Raster, scale: number): Pixels {
  const bytes = new Uint8Array(data.length);
  for (let at = 0; at < data.length; at += 4) {
    const alpha = data[at + 3]!;
    const premultiplied = (value: number) => Math.round((value * alpha) / 255);
    const [red, green, blue] = [data[at]!, data[at + 1]!, data[at + 2]!].map(premultiplied);
    bytes.set([blue!, green!, red!, alpha], at);
  }
  return { width, height, scale, bytes };
}
