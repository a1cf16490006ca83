import { number, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcNullable, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';

/** The preview of one link. Its pictures are data URLs, so that a page never asks the site itself. */
export const linkMetadata = rpcObject({
  /** The address that was asked for, before any redirect. */
  url: text,
  canonicalUrl: text,
  title: text,
  description: text,
  siteName: text,
  /** Host of the last address, after the redirects. */
  hostname: text,
  imageDataUrl: rpcNullable(text),
  faviconDataUrl: rpcNullable(text),
  siteIconDataUrl: rpcOptional(text),
  fetchedAt: number,
});

export type LinkMetadata = Checked<typeof linkMetadata>;

/** "card" asks for a copy of the picture that is just large enough for a card. */
export type LinkImageMode = 'card' | 'source';
