import { isOneOf } from '../../../../../foundation/validate/records.ts';
import type { Attributes } from '../svgWriter.ts';
import { STRONG } from '../text/runs.ts';
import { readColour } from './colours.ts';
import { checkCssValue } from './cssGuard.ts';

const SHAPE_PROPERTIES = [
  'fill',
  'stroke',
  'stroke-width',
  'stroke-dasharray',
  'opacity',
  'fill-opacity',
  'stroke-opacity',
] as const;
const PROPERTIES = [...SHAPE_PROPERTIES, 'color', 'font-weight'] as const;

/** The styles that an author may set. Every value has passed `checkCssValue`. */
export type AuthorStyle = { [Property in (typeof PROPERTIES)[number]]?: string };

/** From declarations such as `fill:#f9f,stroke-width:2px`. What can't be read is left out. */
export function readAuthorStyle(declarations: string): AuthorStyle {
  const style: AuthorStyle = {};
  for (const declaration of declarations.split(/;|,(?=\s*[\w-]+\s*:)/)) {
    const [, property, written] = /^\s*([\w-]+)\s*:(.*)/.exec(declaration) ?? [];
    const value = checkCssValue(written?.replace('!important', ''));
    if (!value || !isOneOf(PROPERTIES, property)) continue;
    const isColour = property === 'fill' || property === 'stroke' || property === 'color';
    if (!isColour || readColour(value) || /^(?:none$|transparent$|var\(|color-mix\()/.test(value))
      style[property] = value;
  }
  return style;
}

export const shapeAttributes = (style: AuthorStyle): Attributes =>
  Object.fromEntries(Object.entries(style).filter(([property]) => isOneOf(SHAPE_PROPERTIES, property)));

/** The author doesn't know the reader's theme, so this keeps text readable on the author's fill and on the theme's. */
export function textColourOf({ fill = '', color }: AuthorStyle): string | undefined {
  const ground = readColour(fill);
  if (ground && ground.alpha >= 0.5) return color ?? (ground.lightness > 0.55 ? '#1a1a1a' : '#ffffff');
  const lightness = readColour(color ?? '')?.lightness ?? 0.5;
  return lightness > 0.25 && lightness < 0.75 ? color : undefined;
}

export const textStyleOf = (style: AuthorStyle): number =>
  /^(?:bold|[6-9]00)/.test(style['font-weight'] ?? '') ? STRONG : 0;

/** The `style`, `classDef` and `class` statements, which several kinds share. */
export function createStyleSheet() {
  const classStyles = new Map<string, AuthorStyle>();
  const ownStyles = new Map<string, AuthorStyle>();
  const classes = new Map<string, string[]>();
  const listOf = (names: string) => names.split(',').map((name) => name.trim());

  const assign = (id: string, classNames: string) =>
    void classes.set(id, [...(classes.get(id) ?? []), ...listOf(classNames)]);

  return {
    assign,
    /** False when the statement is of another sort. */
    read(statement: string): boolean {
      const [, keyword, names = '', rest = ''] =
        /^(style|classDef|class|cssClass)\s+"?([^\s,"]+(?:\s*,\s*[^\s,"]+)*)"?\s+(\w.*?);?$/i.exec(
          statement,
        ) ?? [];
      if (!keyword) return false;
      const styles = /^style$/i.test(keyword) ? ownStyles : /^classDef$/i.test(keyword) ? classStyles : null;
      for (const name of listOf(names))
        if (styles) styles.set(name, { ...styles.get(name), ...readAuthorStyle(rest) });
        else assign(name, rest);
      return true;
    },
    styleOf: (id: string): AuthorStyle =>
      Object.assign(
        {},
        ...['default', ...(classes.get(id) ?? [])].map((name) => classStyles.get(name)),
        ownStyles.get(id),
      ),
  };
}
