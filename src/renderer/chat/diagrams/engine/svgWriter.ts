import { escapeMarkup } from '../../../../foundation/escapeMarkup.ts';
import type { Box, Point } from './geometry.ts';

/**
 * The page inserts a diagram as markup, and much of it comes from the author. Only this file makes markup: it escapes
 * every text and value, and it knows no element or attribute that could run, load or link to anything.
 */
export type Markup = string & { readonly isMarkup: unique symbol };
export type Content = Markup | false | null | undefined | readonly Content[];

type ElementName = 'svg' | 'g' | 'path' | 'rect' | 'circle' | 'text' | 'tspan';
type AttributeName =
  | 'xmlns'
  | 'viewBox'
  | 'class'
  | 'data-id'
  | 'style'
  | 'transform'
  | 'x'
  | 'y'
  | 'width'
  | 'height'
  | 'rx'
  | 'cx'
  | 'cy'
  | 'r'
  | 'd'
  | 'fill'
  | 'stroke'
  | 'opacity'
  | 'paint-order'
  | `${'fill' | 'stroke'}-opacity`
  | `stroke-${'width' | 'dasharray' | 'linecap' | 'linejoin'}`
  | `font-${'size' | 'weight' | 'style' | 'family'}`
  | 'text-anchor'
  | 'text-decoration'
  | 'baseline-shift'
  | 'xml:space';
export type Attributes = { [Name in AttributeName]?: string | number | undefined };

export const NOT_XML = /[^\t\n\r\x20-\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/u;
const ALL_NOT_XML = new RegExp(NOT_XML, 'gu');

export const formatNumber = (value: number): string =>
  Number.isFinite(value) ? String(Math.round(value * 100) / 100) : '0';

export const escapeText = (text: string) => escapeMarkup(text.replace(ALL_NOT_XML, '')) as Markup;

export const joinMarkup = (...content: Content[]): Markup =>
  content
    .map((part) =>
      typeof part === 'string' ? part : part ? part.map((inner) => joinMarkup(inner)).join('') : '',
    )
    .join('') as Markup;

export function element(name: ElementName, attributes: Attributes, ...content: Content[]): Markup {
  let opening: string = name;
  for (const [key, value] of Object.entries(attributes))
    if (value !== undefined)
      opening += ` ${key}="${typeof value === 'number' ? formatNumber(value) : escapeText(value)}"`;
  const inner = joinMarkup(content);
  return (inner ? `<${opening}>${inner}</${name}>` : `<${opening}/>`) as Markup;
}

export const withoutClass = (markup: Markup, name: string) =>
  markup.replaceAll(` class="${name}"`, '') as Markup;

/** A template for path data and transforms, whose numbers and points are formatted. */
export const coordinates = (texts: TemplateStringsArray, ...values: (number | Point)[]): string =>
  String.raw(
    { raw: texts },
    ...values.map((value) =>
      typeof value === 'number' ? formatNumber(value) : `${formatNumber(value.x)} ${formatNumber(value.y)}`,
    ),
  );

export const lineThrough = (...points: Point[]): string =>
  points.map((point, index) => (index === 0 ? coordinates`M${point}` : coordinates`L${point}`)).join('');

export const path = (d: string, attributes: Attributes = {}) => element('path', { d, ...attributes });

export const polygon = (points: readonly Point[], attributes: Attributes = {}) =>
  path(`${lineThrough(...points)}Z`, attributes);

export const circle = ({ x, y }: Point, r: number, attributes: Attributes = {}) =>
  element('circle', { cx: x, cy: y, r, ...attributes });

export const rect = ({ left, top, right, bottom }: Box, attributes: Attributes = {}) =>
  element('rect', {
    x: left,
    y: top,
    width: Math.max(0, right - left),
    height: Math.max(0, bottom - top),
    ...attributes,
  });

export const movedTo = (point: Point, ...content: Content[]) =>
  element('g', { transform: coordinates`translate(${point})` }, content);
