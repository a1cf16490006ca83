import type { KitColor } from '../styling/kitColor.ts';
import type { IconDrawing } from './createIcon.tsx';
import './icon.css';
import { type IconSize, iconGrid, iconStyle } from './iconLook.ts';
import { isIconName, namedIcon } from './namedIcons.ts';

/** What an icon is drawn from: a part of a sprite sheet, or shapes. */
export type IconSource = { kind: 'sprite'; href: string } | { kind: 'drawing'; drawing: IconDrawing };

const svgSpace = 'http://www.w3.org/2000/svg';

/** Replaces what a drawing element shows, for pages that aren't drawn by React. */
function applyIconSource(element: SVGElement, source: IconSource): void {
  if (source.kind === 'sprite') {
    element.removeAttribute('viewBox');
    element.replaceChildren(elementOf('use', { href: source.href, width: '100%', height: '100%' }));
  } else {
    element.setAttribute('viewBox', source.drawing.viewBox);
    element.replaceChildren(...source.drawing.shapes.map(([tag, attributes]) => elementOf(tag, attributes)));
  }
}

/** Shows the named icon in an element. A name that no icon has leaves the host empty. */
export function updateIconHost(
  host: HTMLElement | SVGElement,
  name: string,
  { size = 'sm', color }: { size?: IconSize; color?: KitColor } = {},
): void {
  const source = sourceNamed(name, size);
  if (host instanceof SVGElement) {
    if (!source) return;
    setStyle(host, iconStyle({ size }));
    applyIconSource(host, source);
    return;
  }
  setStyle(host, iconStyle({ size, color }));
  if (!source) {
    host.querySelector(':scope > svg')?.remove();
    return;
  }
  const drawing = elementOf('svg', { 'aria-hidden': 'true', focusable: 'false', class: 'ui-icon' });
  applyIconSource(drawing, source);
  host.replaceChildren(drawing);
}

function sourceNamed(name: string, size: IconSize): IconSource | undefined {
  if (!isIconName(name)) return undefined;
  return { kind: 'drawing', drawing: namedIcon(name).drawings[iconGrid(size)] };
}

function elementOf(tag: string, attributes: Readonly<Record<string, string>>): SVGElement {
  const element = document.createElementNS(svgSpace, tag);
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  return element;
}

function setStyle(element: HTMLElement | SVGElement, style: ReturnType<typeof iconStyle>): void {
  for (const [name, value] of Object.entries(style)) element.style.setProperty(name, String(value));
}
