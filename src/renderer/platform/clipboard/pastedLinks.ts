import { looksLikeWebAddress, normalizeWebAddress } from '../../../foundation/model/links/webAddress.ts';

/**
 * Many sites show only the beginning of an address. Whoever copies it means all of it. One that is shown whole stays as
 * it is: behind it, a newsletter has the address of its own counter.
 */
export function realAddressBehind(link: HTMLAnchorElement): string | null {
  const words = link.textContent.trim();
  const isShortened = looksLikeWebAddress(words) && /…|\.\.\.$/.test(words);
  return isShortened ? normalizeWebAddress(link.getAttribute('href') ?? undefined) : null;
}

/**
 * Editors make each address that they see a link of its own, so a shortened one gives way to the real one. In what an
 * editor has copied, the words are the user's.
 */
export function showRealAddresses(html: string): string {
  if (!/<a\s/i.test(html) || html.includes('data-pm-slice')) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const links = [...body.querySelectorAll('a')].filter(realAddressBehind);
  for (const link of links) link.textContent = realAddressBehind(link);
  return links.length > 0 ? body.innerHTML : html;
}
