import type { Element, Root } from 'hast';
import { shortWebAddress } from '../../../../foundation/model/links/webAddress.ts';
import { classifyChipLink } from '../../chips/classifyChipLink.ts';
import { childElements, isBlankText, textOf } from './treeWalk.ts';

export interface ProseCard {
  url: string;
  title: string;
}

const MOST_TITLE_CHARACTERS = 120;

/** Only links to ordinary web pages become cards, and only with a label short enough for a title. */
function staticLinkCardTitle(text: string, href: string): string | null {
  const label = text.trim();
  if (classifyChipLink(href, label).kind !== 'prose' || label.length > MOST_TITLE_CHARACTERS) return null;
  return label === '' || href.endsWith(label) ? shortWebAddress(href) : label;
}

function classifyTranscriptProseCard(element: Element): ProseCard | null {
  const [link, ...others] = element.children.filter((child) => !isBlankText(child));
  if (element.tagName !== 'p' || link?.type !== 'element' || link.tagName !== 'a' || others.length > 0)
    return null;
  const url = link.properties.href;
  if (typeof url !== 'string') return null;
  const title = staticLinkCardTitle(textOf(link), url);
  return title === null ? null : { url, title };
}

export function promoteLinkCards(tree: Root): void {
  for (const element of childElements(tree)) {
    const card = classifyTranscriptProseCard(element);
    if (card) Object.assign(element, { tagName: 'tamb-link-card', properties: card, children: [] });
  }
}
