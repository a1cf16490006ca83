import type { CommerceMoney } from '../../../card-formats/money/money.ts';
import { findCodeFences } from '../../../foundation/plain-text/codeRanges.ts';
import { classifyChipLink } from '../chips/classifyChipLink.ts';
import { isPreviewable } from './classifyHover.ts';
import { leadsToPage } from './linkTargets.ts';

export interface PriceItem {
  url: string;
  title?: string | undefined;
  currentPrice?: CommerceMoney;
}

/** A message that ends in links, which are drawn as cards. */
export interface LinkItems {
  leadIn: string;
  layout: 'card' | 'carousel';
  items: readonly PriceItem[];
}

export const LINK_CARD_PX = 62;
export const LINK_CARD_GAP_PX = 8;

export function linkItemsHeight({ layout, items }: Pick<LinkItems, 'layout' | 'items'>): number {
  const rows = layout === 'carousel' ? 1 : items.length;
  return rows * LINK_CARD_PX + (rows - 1) * LINK_CARD_GAP_PX;
}

const MOST_ITEMS = 12;
const MOST_BLOCK_CHARACTERS = 8000;

/** A label with markup of its own is no title. */
const LINK = /^(?:\[([^[\]*_`<&\\]{1,120})\]\((https:[^\s()\\]+)\)|(https:[^\s()<>\\]*[\w/]))$/;
const PRICED_ITEM =
  /^[-*] (\[.+\))(?::| [–—-]) ([£€$]|[A-Z]{3} )((?:\d{1,3}(?:,\d{3}){1,3}|\d{1,9})(?:\.\d\d)?)$/;
/** A dollar sign is taken for the US dollar, as on English pages that say no more. */
const currencyOf = (mark: string) => ({ '£': 'GBP', '€': 'EUR', $: 'USD' })[mark] ?? mark.trim();

/** Only ordinary web pages: links with a chip keep it, and a card would open the app's own pages outside. */
export function linkItemOf(href: string, title?: string): PriceItem | null {
  const link = classifyChipLink(href, title);
  if (link.kind !== 'prose' || leadsToPage(link.href)) return null;
  return isPreviewable(new URL(link.href)) ? { url: link.href, title } : null;
}

export function readLoneLink(line: string): PriceItem | null {
  const [, title, labeled, bare] = LINK.exec(line) ?? [];
  const href = labeled ?? bare;
  return href ? linkItemOf(href, title) : null;
}

function readPricedItem(line: string): PriceItem | null {
  const [, link = '', mark = '', figure = ''] = PRICED_ITEM.exec(line.trimEnd()) ?? [];
  const item = readLoneLink(link);
  return (
    item && {
      ...item,
      currentPrice: { amount: Number(figure.replaceAll(',', '')), currency: currencyOf(mark) },
    }
  );
}

/** The last block, when it is one link alone, or a list of links with prices. No word of the text is lost to the cards. */
export function linkItemsOf(markdown: string): LinkItems | null {
  const whole = markdown.trimEnd();
  const start = whole.lastIndexOf('\n\n') + 1;
  const block = whole.slice(start).replace(/^\n/, '');
  if (block.length > MOST_BLOCK_CHARACTERS || !block.includes('https:')) return null;
  const leadIn = whole.slice(0, start).trimEnd();
  // A fence that is closed ends before the last line.
  const isInOpenFence = findCodeFences(`${leadIn}\n`).at(-1)?.end === leadIn.length + 1;
  if (isInOpenFence) return null;

  const lone = readLoneLink(block);
  const lines = block.split('\n');
  const items = lone ? [lone] : lines.flatMap((line) => readPricedItem(line) ?? []);
  if (new Set(items.map(({ url }) => url)).size < lines.length || items.length > MOST_ITEMS) return null;
  return { leadIn, layout: items.length > 1 ? 'carousel' : 'card', items };
}
