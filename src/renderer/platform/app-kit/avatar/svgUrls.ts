import { svgNamespace } from '../../mascot/svg/element.ts';

/** A square picture with `side` units. With `isSized`, it is also that many pixels wide. */
export const svgOf = (side: string, children: string, { isSized = false } = {}): string =>
  `<svg xmlns="${svgNamespace}"${isSized ? ` width="${side}" height="${side}"` : ''} viewBox="0 0 ${side} ${side}">${children}</svg>`;

/** For `mask-image` and the like. */
export const maskUrl = (svg: string): string => `url("data:image/svg+xml,${encodeURIComponent(svg)}")`;

/** For the source of an image. */
export const imageUrl = (svg: string): string => `data:image/svg+xml;utf8,${encodeURIComponent(svg)}`;
