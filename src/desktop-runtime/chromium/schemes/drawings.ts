/**
 * The browser draws an SVG in the process of the page that shows it, and one of 2 kB can keep that busy for good. So an
 * app page gets only those that come with the app. Goes by the type, as the browser does.
 */
export const isSvgType = (contentType: string | null | undefined): boolean =>
  contentType?.toLowerCase().includes('svg') === true;
