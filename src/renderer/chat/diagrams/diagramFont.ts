import fontUrl from '../../platform/theme/fonts/figtree-latin-wght-normal.woff2?inline';

/** The page's typeface, for the two places that don't see the page's fonts: a worker, and an SVG loaded as an image. */
export const diagramFont = { family: 'Figtree', source: `url("${fontUrl}")`, weight: '300 900' };
