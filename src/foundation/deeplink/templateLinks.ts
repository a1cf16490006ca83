import { outsideAddresses } from '../model/addresses/outsideAddresses.ts';
import { BOT_TEMPLATE_SHARE_ID_PATTERN } from '../model/bots/botTemplate.ts';
import { isOwnSiteHost } from '../model/links/referenceLinks.ts';
import { appLinks } from './appLinks.ts';

// A shared template is reached by a link into the app, or by a page of the website that leads to one.

const { path } = appLinks.routes['bot-template'];
const WEB_PATHS = ['/orvo-bot/link', '/tamb/link'].map((prefix) => `${prefix}${path}`);

export const BOT_TEMPLATE_IMPORT_ENTRY_AUTO_OPEN_LINK = 'auto_open_link';
/** How an import began: by a plain link, or by one that asks to open it at once. */
export const TEMPLATE_IMPORT_ENTRIES = ['chat_link', BOT_TEMPLATE_IMPORT_ENTRY_AUTO_OPEN_LINK] as const;
export type TemplateImportEntry = (typeof TEMPLATE_IMPORT_ENTRIES)[number];

export const templateShareUrl = (shareId: string): string =>
  `${outsideAddresses.website}${WEB_PATHS[0]}?id=${encodeURIComponent(shareId)}`;

/** Reads the id from a template link that carries nothing else. */
export function shareIdOfLink(link: string): string | null {
  const url = link.length > appLinks.maxUrlLength ? null : URL.parse(link);
  if (!url || url.username || url.password || url.port || link.includes('#')) return null;
  const isWebLink =
    url.protocol === 'https:' && isOwnSiteHost(url.hostname) && WEB_PATHS.includes(url.pathname);
  const isAppLink = appLinks.schemes.some((scheme) =>
    url.href.startsWith(`${scheme}://${appLinks.authority}${path}?`),
  );
  const id = url.searchParams.get('id') ?? '';
  const isBare = url.searchParams.size === (url.searchParams.get('open') === '1' ? 2 : 1);
  return (isWebLink || isAppLink) && isBare && BOT_TEMPLATE_SHARE_ID_PATTERN.test(id) ? id : null;
}
