import type { ThemeName } from '../../../platform/theme/useResolvedTheme.ts';

/** Plain marks of our own, in the proportions of the providers' artwork. */
const INK = { dark: '#e8e8e8', light: '#2b2b2b' };
const STAR = 'M9 3.2l1.7 3.7 4 .4-3 2.7.9 4L9 12l-3.6 2 .9-4-3-2.7 4-.4z';
const STAR_RED = '#e5484d';

const pictureOf = (width: number, height: number, shapes: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${shapes}</svg>`,
  )}`;

const wordMark = (word: string, width: number) => (theme: ThemeName) =>
  pictureOf(
    width,
    23,
    `<text x="1" y="17" textLength="${width - 2}" lengthAdjust="spacingAndGlyphs" font-family="sans-serif" font-size="19" font-weight="700" fill="${INK[theme]}">${word}</text>`,
  );

export const mapboxLogoOf = wordMark('mapbox', 88);
export const yelpLogoOf = wordMark('yelp', 44);
export const googleMapsLogoOf = wordMark('Google Maps', 124);

/** In half stars, from 0 to 10. */
export const starStepOf = (rating: number): number => Math.round(Math.max(0, Math.min(5, rating || 0)) * 2);

export function starsOf(step: number): string {
  const stars = [0, 1, 2, 3, 4].map((index) => {
    const filledPx = Math.max(0, Math.min(2, step - index * 2)) * 9;
    return `<g transform="translate(${index * 20})"><rect width="18" height="18" rx="4" fill="#8886"/><svg width="${filledPx}" height="18"><rect width="18" height="18" rx="4" fill="${STAR_RED}"/></svg><path d="${STAR}" fill="#fff"/></g>`;
  });
  return pictureOf(98, 18, stars.join(''));
}
