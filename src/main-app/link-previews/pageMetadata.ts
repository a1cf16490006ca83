import { type HtmlTag, htmlTags } from './htmlTags.ts';
import type { ImageMiss } from './previewImage.ts';
import { cleanPreviewText, decodeHtmlEntities } from './previewText.ts';

export interface PageFields {
  title: string;
  description: string;
  siteName: string;
  canonicalUrl: string;
  image: { kind: 'url'; url: string } | ImageMiss;
  faviconUrl: string | null;
  siteIconUrl: string | null;
}

/** The best first. A mask icon is only a silhouette. */
const FAVICON_RELATIONS = [
  'icon',
  'shortcut',
  'apple-touch-icon',
  'apple-touch-icon-precomposed',
  'mask-icon',
];
const LEAST_SITE_ICON_PX = 64;

const hasRelation = ({ attributes }: HtmlTag, relation: string) =>
  attributes.get('rel')?.toLowerCase().split(/\s+/).includes(relation) === true;

/** Stays sharp on a tile, where a favicon would blur. */
const isSiteIcon = (link: HtmlTag) =>
  hasRelation(link, 'icon') && Number.parseInt(link.attributes.get('sizes') ?? '', 10) >= LEAST_SITE_ICON_PX;

/** No page of ours draws one, and most sites that have one offer another icon beside it. */
const isDrawing = ({ attributes }: HtmlTag) =>
  attributes.get('type')?.toLowerCase().includes('svg') ||
  /^[^?#]*\.svg(?:[?#]|$)/i.test(attributes.get('href') ?? '');

export function extractPageMetadata(html: string, finalUrl: string): PageFields {
  const tags = Map.groupBy(
    htmlTags(html).filter(({ name }) => name === 'meta' || name === 'link' || name === 'title'),
    ({ name }) => name,
  );
  const links =
    tags.get('link')?.filter((link) => link.attributes.get('href')?.trim() && !isDrawing(link)) ?? [];
  const meta = (key: string) =>
    tags
      .get('meta')
      ?.filter(
        ({ attributes }) =>
          attributes.get(key.startsWith('og:') ? 'property' : 'name')?.toLowerCase() === key,
      )
      .map(({ attributes }) => attributes.get('content')?.trim())
      .find(Boolean);
  const firstMeta = (...keys: string[]) => keys.map(meta).find(Boolean);
  const hrefOf = (test: (link: HtmlTag) => boolean) => links.find(test)?.attributes.get('href');
  const related = (relation: string) => hrefOf((link) => hasRelation(link, relation));
  const resolved = (href: string | undefined) => {
    const url = href ? URL.parse(decodeHtmlEntities(href), finalUrl) : null;
    return url?.protocol === 'https:' || url?.protocol === 'http:' ? url.href : null;
  };

  const imageUrl = resolved(
    firstMeta('og:image:secure_url', 'og:image', 'og:image:url', 'twitter:image', 'twitter:image:src'),
  );
  return {
    title: cleanPreviewText(firstMeta('og:title', 'twitter:title') ?? tags.get('title')?.[0]?.text, 'title'),
    description: cleanPreviewText(
      firstMeta('og:description', 'description', 'twitter:description'),
      'description',
    ),
    siteName: cleanPreviewText(firstMeta('og:site_name', 'application-name'), 'siteName'),
    canonicalUrl: resolved(related('canonical') ?? meta('og:url')) ?? finalUrl,
    image: imageUrl ? { kind: 'url', url: imageUrl } : { kind: 'miss', reason: 'no-image' },
    faviconUrl: resolved(FAVICON_RELATIONS.map(related).find(Boolean)),
    siteIconUrl: resolved(hrefOf(isSiteIcon)),
  };
}
