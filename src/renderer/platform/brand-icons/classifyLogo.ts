import { insetScale } from './insetScale.ts';
import { contains, coverBox, fitBox, type Placement } from './placement.ts';
import {
  alphaAt,
  areaOf,
  boxAround,
  colorAt,
  distance,
  hexOf,
  isInBox,
  meanColor,
  neighboursOf,
  type PixelBox,
  pixelsWhere,
  type Raster,
  type Rgb,
} from './raster.ts';
import { alphas, leastEdge, type ShapeSurvey, surveyShape } from './surveyShape.ts';

export interface AnalysedImage extends Raster {
  /** The picture's own width divided by its height, which the raster doesn't keep. */
  aspect: number;
}

export interface LogoPlating {
  /**
   * A "mark" stands free, a "tile" brings its own ground, a "cutout" shows the plate through its holes, and a
   * "cover" fills the plate as a photo does.
   */
  kind: 'mark' | 'tile' | 'cutout' | 'cover';
  plate: string;
  placement: Placement;
}

const likeness = { same: 40, clean: 16, glyph: 64 };
const shares = { tileFill: 0.74, coverFill: 0.74, uniformRim: 0.9, tile: 0.3 };
const greatestCoverAspect = 1.5;

/** How a logo sits on its plate. Undefined for a picture without opaque pixels. */
export function classifyLogo(image: AnalysedImage): LogoPlating | undefined {
  const opaque = pixelsWhere(image, (pixel) => alphaAt(image, pixel) >= alphas.opaque);
  if (opaque.length === 0) return undefined;
  const imageBox = boxAround(opaque, image.size);
  const canvas = canvasOf(image, imageBox);
  const isBackground = floodFromBorder(image, imageBox, canvas);
  const shape = opaque.filter((pixel) => !isBackground[pixel]);
  if (shape.length === 0) {
    return canvas
      ? { kind: 'tile', plate: hexOf(canvas), placement: coverBox(imageBox, image, 1) }
      : markOn(plateBehind(meanColor(image, opaque)), imageBox, image);
  }

  const box = boxAround(shape, image.size);
  const survey = surveyShape(image, box, isBackground, canvas !== null);
  return (
    plateFullShape(image, box, survey, canvas) ??
    markOn(canvas ? hexOf(canvas) : plateBehind(meanColor(image, shape)), box, image)
  );
}

const markOn = (plate: string, box: PixelBox, image: AnalysedImage): LogoPlating => ({
  kind: 'mark',
  plate,
  placement: fitBox(box, image),
});

/** A light or a dark ground, whichever the colour stands out from, with a breath of the colour in it. */
function plateBehind(color: Rgb): string {
  const lightness = (0.3 * color[0] + 0.59 * color[1] + 0.11 * color[2]) / 255;
  const ground = lightness > 0.78 ? 34 : 255;
  return hexOf([0, 1, 2].map((index) => ground + (color[index]! - ground) * 0.06) as unknown as Rgb);
}

/** The flat colour that the picture lies on, if there is one. It reaches to the picture's edges. */
function canvasOf(image: AnalysedImage, box: PixelBox): Rgb | null {
  if (areaOf(box) < image.size ** 2) return null;
  const border = pixelsWhere(image, (pixel) => isOnBorder(box, pixel, image.size));
  if (border.some((pixel) => alphaAt(image, pixel) < alphas.opaque)) return null;
  const mean = meanColor(image, border);
  return border.every((pixel) => distance(colorAt(image, pixel), mean) <= likeness.same) ? mean : null;
}

function isOnBorder(box: PixelBox, pixel: number, size: number): boolean {
  const [x, y] = [pixel % size, Math.floor(pixel / size)];
  return (
    isInBox(box, x, y) && (x === box.left || x === box.right - 1 || y === box.top || y === box.bottom - 1)
  );
}

function floodFromBorder(image: AnalysedImage, box: PixelBox, canvas: Rgb | null): Uint8Array {
  const { size } = image;
  const isBackground = new Uint8Array(size * size);
  const isOpen = (pixel: number) =>
    !isBackground[pixel] &&
    isInBox(box, pixel % size, Math.floor(pixel / size)) &&
    (alphaAt(image, pixel) < alphas.transparent ||
      (canvas !== null && distance(colorAt(image, pixel), canvas) <= likeness.same));
  const reached = pixelsWhere(image, (pixel) => isOnBorder(box, pixel, size) && isOpen(pixel));
  for (const pixel of reached) isBackground[pixel] = 1;
  for (let next = reached.pop(); next !== undefined; next = reached.pop()) {
    for (const pixel of neighboursOf(next, size)) {
      if (!isOpen(pixel)) continue;
      isBackground[pixel] = 1;
      reached.push(pixel);
    }
  }
  return isBackground;
}

/** For a shape that nearly fills its box. */
function plateFullShape(
  image: AnalysedImage,
  box: PixelBox,
  survey: ShapeSurvey,
  canvas: Rgb | null,
): LogoPlating | undefined {
  const { edge, fill, hasCutouts, isSolid, solid } = survey;
  if (fill < shares.tileFill || edge.length < leastEdge) return undefined;
  const rim = meanColor(image, edge);
  const shareLikeRim = (pixels: readonly number[]) =>
    pixels.filter((pixel) => distance(colorAt(image, pixel), rim) <= likeness.same).length / pixels.length;
  const isUniform = shareLikeRim(edge) >= shares.uniformRim;
  if (isUniform && shareLikeRim(solid) >= shares.tile) {
    const plated = tileOrCutout(image, box, survey, { rim, canvas });
    if (plated) return plated;
  }

  const aspect = aspectOf(box, image);
  const isCover =
    !isUniform &&
    !canvas &&
    !hasCutouts &&
    fill >= shares.coverFill &&
    aspect <= greatestCoverAspect &&
    aspect >= 1 / greatestCoverAspect;
  const scale = isCover ? insetScale(isSolid, image.size, box, aspect) : undefined;
  return scale === undefined
    ? undefined
    : { kind: 'cover', plate: hexOf(rim), placement: coverBox(box, image, scale) };
}

const aspectOf = (box: PixelBox, { aspect }: AnalysedImage) =>
  ((box.right - box.left) / (box.bottom - box.top)) * aspect;

function tileOrCutout(
  image: AnalysedImage,
  box: PixelBox,
  { hasCutouts, isRim, isSolid, solid, fringe }: ShapeSurvey,
  { rim, canvas }: { rim: Rgb; canvas: Rgb | null },
): LogoPlating | undefined {
  const inset = () => insetScale(isSolid, image.size, box, aspectOf(box, image));
  if (hasCutouts) {
    const scale = inset();
    if (scale === undefined) return undefined;
    const plate = canvas ? hexOf(canvas) : plateBehind(rim);
    return { kind: 'cutout', plate, placement: coverBox(box, image, scale) };
  }

  const fromRim = (pixel: number) => distance(colorAt(image, pixel), rim);
  const isClean = (pixels: readonly number[]) =>
    pixels.length === 0 || distance(meanColor(image, pixels), rim) <= likeness.clean;
  const interior = solid.filter((pixel) => !isRim[pixel]);
  const isCleanTile = isClean(interior.filter((pixel) => fromRim(pixel) <= likeness.same)) && isClean(fringe);
  const glyph = interior.filter((pixel) => fromRim(pixel) > likeness.glyph);
  const glyphPlacement = glyph.length > 0 ? fitBox(boxAround(glyph, image.size), image) : undefined;
  const tile = (placement: Placement): LogoPlating => ({ kind: 'tile', plate: hexOf(rim), placement });

  if (glyphPlacement && !canvas && isCleanTile) return tile(glyphPlacement);
  const scale = isCleanTile && !canvas ? 1 : inset();
  if (scale === undefined) return undefined;
  const placement = coverBox(box, image, scale);
  return tile(glyphPlacement && contains(glyphPlacement, placement) ? glyphPlacement : placement);
}
