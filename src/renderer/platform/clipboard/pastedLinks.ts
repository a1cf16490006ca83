import { looksLikeWebAddress, normalizeWebAddress } from '../../../foundation/model/links/webAddress.ts';

/**
 * Many sites show only the beginning of an address, but a copy should have all of it. An address that is shown whole
 * stays as it is: in a newsletter, the link behind it leads to the sender's own counter.
 */
export function realAddressBehind(link: HTMLAnchorElement): string | null {
  const words = link.textContent.trim();
  const isShortened = looksLikeWebAddress(words) && /…|\.\.\.$/.test(words);
  return isShortened ? normalizeWebAddress(link.getAttribute('href') ?? undefined) : null;
}

/**
 * Editors link each address that they see to itself, so a shortened one is replaced by the real one. What was copied
 * from an editor stays as it is: the words are the user's.
 */
export function showRealAddresses(html: string): string {
  if (!/<a\s/i.test(html) || html.includes('data-pm-slice')) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const links = [...body.querySelectorAll('a')].filter(realAddressBehind);
  for (const link of links) link.textContent = realAddressBehind(link);
  return links.length > 0 ? body.innerHTML : html;
}
