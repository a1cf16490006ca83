import { parseCanvasWebLink } from '../../../foundation/model/links/canvasLinks.ts';
import { parseDocumentLink } from '../../../foundation/model/links/documentLinks.ts';

/** How a link was written: with a label, as its address alone, or in a "[label](" that never closes. */
export type LinkForm = 'labeled' | 'bare' | 'unclosedDestination';

const outsideSchemes = ['http:', 'https:', 'mailto:', 'tel:'];
const insideSchemes = ['orvobot:', 'tamb:', 'skill:', 'message:', 'file:'];
const schemesByAttribute = { href: [...outsideSchemes, ...insideSchemes], src: ['https:', 'tamb-media:'] };

const schemeOf = (url: string) => URL.parse(url)?.protocol ?? '';

/** Whether the system may be asked to open it. */
export const isOutsideLink = (href: string | undefined): href is string =>
  href !== undefined && outsideSchemes.includes(schemeOf(href));

/** To a canvas or document, which has a title of its own and opens inside the app. */
export const leadsToPage = (href: string): boolean =>
  parseCanvasWebLink(href) !== null || parseDocumentLink(href) !== null;

/** Drops every address of a kind that the app doesn't know, relative ones too. */
export function markdownUrlTransform(written: string, attribute: 'href' | 'src'): string | undefined {
  const url = /^www\./i.test(written) ? `https://${written}` : written;
  return schemesByAttribute[attribute].includes(schemeOf(url)) ? url : undefined;
}
