import { rounded } from './numbers.ts';

export interface SvgElement {
  tag: string;
  attributes: Readonly<Record<string, string | number>>;
  children: readonly SvgElement[];
}

export const svgNamespace = 'http://www.w3.org/2000/svg';

export const element = (
  tag: string,
  attributes: SvgElement['attributes'],
  children: readonly SvgElement[] = [],
): SvgElement => ({ tag, attributes, children });

export const attributeText = (value: string | number) =>
  typeof value === 'number' ? rounded(value, 3) : value;

/** The attribute for an opacity; an opaque element needs none. */
export const opacityAttribute = (opacity: number): SvgElement['attributes'] =>
  opacity < 1 ? { opacity: rounded(opacity, 3) } : {};

/** The root of every drawing: a square of `size` units, shown `displaySize` pixels wide. */
export const drawing = (size: number, id: string, displaySize: number, children: readonly SvgElement[]) =>
  element(
    'svg',
    {
      id,
      width: displaySize,
      height: displaySize,
      viewBox: `0 0 ${rounded(size, 3)} ${rounded(size, 3)}`,
      overflow: 'visible',
    },
    children,
  );

/** An element as text, for pictures outside a page. */
export function svgText({ tag, attributes, children }: SvgElement): string {
  const names = tag === 'svg' ? { xmlns: svgNamespace, ...attributes } : attributes;
  const written = Object.entries(names).map(([name, value]) => ` ${name}="${escaped(attributeText(value))}"`);
  const inner = children.map(svgText).join('');
  return `<${tag}${written.join('')}${inner === '' ? '/>' : `>${inner}</${tag}>`}`;
}

const escaped = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;');
