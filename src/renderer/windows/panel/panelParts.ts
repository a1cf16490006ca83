import { invariant } from '../../../foundation/errors/invariant.ts';
import { updateIconHost } from '../../platform/ui-kit/icon/iconSource.ts';

/** The document's parts, by their ids. */
const kinds = {
  panel: HTMLElement,
  mark: HTMLButtonElement,
  'mark-image': HTMLImageElement,
  'mark-motion': HTMLElement,
  composer: HTMLFormElement,
  files: HTMLUListElement,
  prompt: HTMLTextAreaElement,
  capture: HTMLButtonElement,
  send: HTMLButtonElement,
  notice: HTMLParagraphElement,
  menu: HTMLElement,
  bots: HTMLElement,
  unmount: HTMLButtonElement,
  talk: HTMLOListElement,
  'menu-item': HTMLTemplateElement,
} as const;

export type PanelParts = { [Id in keyof typeof kinds]: InstanceType<(typeof kinds)[Id]> };

export function findPanelParts(): PanelParts {
  const found = Object.entries(kinds).map(([id, Kind]) => {
    const element = document.getElementById(id);
    invariant(element instanceof Kind, 'desktop mount panel: document skeleton missing');
    return [id, element];
  });
  drawIcons(document);
  return Object.fromEntries(found) as PanelParts;
}

/** Draws the icons that the document names. */
export function drawIcons(within: ParentNode): void {
  for (const host of within.querySelectorAll<HTMLElement>('[data-icon]')) {
    const place = host.tagName === 'BUTTON' ? document.createElement('i') : host;
    updateIconHost(place, host.dataset.icon!, { size: 16 });
    if (place !== host) host.prepend(place);
  }
}
