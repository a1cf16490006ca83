import { clamp } from '../../../../../../foundation/clamp.ts';
import { readStatements, unquoted } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';
import { type AuthorStyle, readAuthorStyle } from '../../styles/authorStyles.ts';

export interface QuadrantPoint {
  name: string;
  /** From 0 to 1; up is more. */
  x: number;
  y: number;
  radius: number;
  style: AuthorStyle;
}

export interface QuadrantChart {
  title: string | undefined;
  /** The names of an axis's ends. */
  x: string[];
  y: string[];
  /** Anticlockwise from the top right. */
  quadrants: string[];
  points: QuadrantPoint[];
}

const POINT = /^(.+?)\s*(?::::([\w-]+))?\s*:\s*\[\s*(\d*\.?\d+)\s*,\s*(\d*\.?\d+)\s*\]\s*(.*)$/;
const USUAL_RADIUS = 5;
const MOST_RADIUS = 30;

/** A point's `color` is what other kinds call `fill`. */
const readLook = (look: string): Pick<QuadrantPoint, 'radius' | 'style'> => ({
  radius: Math.min(MOST_RADIUS, Number(/.*\bradius\s*:\s*(\d+(?:\.\d+)?)/.exec(look)?.[1] ?? USUAL_RADIUS)),
  style: readAuthorStyle(
    look.replaceAll('stroke-color', 'stroke').replace(/(?<![\w-])color(?=\s*:)/g, 'fill'),
  ),
});

export function parseQuadrantChart(source: DiagramSource): QuadrantChart {
  const { body, title } = readStatements(source, { hasTitle: true });
  const chart: QuadrantChart = { title, x: [], y: [], quadrants: ['', '', '', ''], points: [] };
  const classLooks = new Map<string, string>();
  for (const { text } of body) {
    const [, className, look = ''] = /^classDef\s+([\w-]+)\s+(.*?);?$/.exec(text) ?? [];
    if (className) classLooks.set(className, look);
  }
  for (const { text, error } of body) {
    const [, axis, ends = ''] = /^([xy])-axis\s+(.+)/.exec(text) ?? [];
    const [, quadrant, quadrantName = ''] = /^quadrant-([1-4])\s+(.+)/.exec(text) ?? [];
    const [, name, className = '', x, y, look = ''] = POINT.exec(text) ?? [];
    if (axis === 'x' || axis === 'y') chart[axis] = ends.split('-->').map(unquoted).filter(Boolean);
    else if (quadrant) chart.quadrants[Number(quadrant) - 1] = unquoted(quadrantName);
    else if (name)
      chart.points.push({
        name: unquoted(name),
        x: clamp(Number(x), 0, 1),
        y: clamp(Number(y), 0, 1),
        ...readLook(`${classLooks.get(className) ?? ''},${look}`),
      });
    else if (!/^classDef\s/.test(text)) throw error();
  }
  return chart;
}
